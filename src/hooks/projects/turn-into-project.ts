import type { Project } from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { connect } from "#/api/connect.ts";
import { batchGetAppConversations } from "#/api/conversation-service/read-conversations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { beginProject, type ProjectStart } from "./begin-project.ts";
import { displayProjectStartError } from "./display-project-start-error.ts";
import { getSourceProjectName } from "./get-source-project-name.ts";
import { resolveConversationWorkspaceDir } from "./resolve-conversation-workspace-dir.ts";

/** By backend and conversation: whoever tries again after a failure goes on with the same project. */
const unfinished = new Map<string, ProjectStart>();

/** Null when the user has been told of a failure, or is elsewhere by now. */
export async function turnIntoProject(
  environment: ActiveBackend,
  shown: AppConversation,
): Promise<Project | null> {
  const key = `${getBackendScopeKey(environment)} ${shown.id}`;
  const start = unfinished.get(key) ?? beginProject(environment);
  unfinished.set(key, start);
  try {
    // It may have got its title since the page has read it.
    const [current] = await connect(environment, {
      batchGetAppConversations,
    }).batchGetAppConversations([shown.id]);
    const source = current ?? shown;
    const project = await start.run({
      name: getSourceProjectName(source) || i18n.t(I18nKey.PROJECTS$UNTITLED_PROJECT),
      folder: await resolveConversationWorkspaceDir(source),
      source,
    });
    unfinished.delete(key);
    return project;
  } catch (error) {
    // Whoever has gone to another backend meanwhile finds the project on their return.
    if (start.getMissingStep() === null) unfinished.delete(key);
    else displayProjectStartError(error, start, I18nKey.PROJECTS$TURN_INTO_FAILED);
    return null;
  }
}
