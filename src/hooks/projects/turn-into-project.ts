import type { Project } from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getSourceProjectName } from "#/utils/projects/source-conversation.ts";
import { beginProject, type ProjectStart } from "./begin-project.ts";
import { displayProjectStartError } from "./display-project-start-error.ts";
import { resolveConversationWorkspaceDir } from "./resolve-conversation-workspace-dir.ts";

/** By backend and conversation: whoever tries again after a failure goes on with the same project. */
const unfinished = new Map<string, ProjectStart>();

/** Null after a failure, of which the user has been told. */
export async function turnIntoProject(
  environment: ActiveBackend,
  source: AppConversation,
): Promise<Project | null> {
  const key = `${getBackendScopeKey(environment)} ${source.id}`;
  const start = unfinished.get(key) ?? beginProject(environment);
  unfinished.set(key, start);
  try {
    const project = await start.run({
      name: getSourceProjectName(source) || i18n.t(I18nKey.PROJECTS$UNTITLED_PROJECT),
      folder: await resolveConversationWorkspaceDir(source),
      source,
    });
    unfinished.delete(key);
    return project;
  } catch (error) {
    displayProjectStartError(error, start, I18nKey.PROJECTS$TURN_INTO_FAILED);
    return null;
  }
}
