/*
 * Creates a conversation on the active agent server and answers with a start task that is already
 * complete. It reads settings and profiles, settles the id, the folder and the workspace mode, and
 * resolves the workspace from them. Only then is the request built, since it needs the resolved
 * folder, and sent. A start repeated under the same id returns the conversation that the earlier
 * one created. Where a repository, folder or container was chosen, the choice is stored under the
 * new id.
 */
import { ConversationClient } from "@velquin/agent-server-client";
import { buildStartConversationRequestWithEncryptedSettings } from "#/api/agent-server-adapter/start-conversation-request.ts";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { setStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { resolveNewConversationWorkspace } from "#/api/conversation-workspace.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { assertFolderIsOpen } from "#/api/workspaces-service/assert-folder-is-open.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { getTelemetryDistinctId } from "#/services/telemetry/telemetry.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { resolveTitleLlmProfile } from "#/utils/profiles/resolve-title-llm-profile.ts";
import { buildOriginTags } from "./build-origin-tags.ts";
import type { CreateConversationOptions } from "./create-conversation-options.ts";

/** The server may first have to prepare a worktree or a container. */
const CREATE_CONVERSATION_TIMEOUT_MS = 300_000;

/** Answers when the conversation exists. It belongs to the agent server that is active at first. */
export async function startLocalConversation(
  options: CreateConversationOptions,
): Promise<AppConversationStartTask> {
  const { agentProfileId, metadata, parentConversationId, plugins } = options;
  // Both demands are checked before anything is read or created, so a refused start leaves no
  // trace.
  if (options.gitlabBroker) throw new Error("The GitLab relay requires a cloud backend.");
  if (!agentProfileId) throw new Error("A local conversation needs an agent profile.");

  // Taken before the first await and used to the end, for the client as well as for the host in
  // the answer. A switch of the backend in between changes neither.
  const environment = getActiveBackend();
  const client = connect(
    environment,
    new ConversationClient(
      getAgentServerClientOptions({ timeout: CREATE_CONVERSATION_TIMEOUT_MS }),
    ),
  );
  const preparation = connect(environment, {
    resolveNewConversationWorkspace,
    buildStartConversationRequestWithEncryptedSettings,
    assertFolderIsOpen,
  });
  // Without the settings there is no start, but a failed read of the profiles is tolerated: null
  // is then passed on when the title's model is chosen.
  const [settings, llmProfiles] = await Promise.all([
    SettingsService.getSettings(),
    ProfilesService.listProfiles().catch(() => null),
  ]);

  // An id from the caller lets a second attempt be recognised as the same start. A fresh random
  // one can't do that.
  const conversationId = options.conversationId ?? randomUUID();
  const folder = options.workingDirOverride ?? undefined;
  // A mode that was asked for wins. Otherwise a given folder is used in place as "local_repo", and
  // without one the mode is "new_worktree".
  const workspaceMode = options.workspaceMode ?? (folder ? "local_repo" : "new_worktree");
  const inContainer = workspaceMode === "docker_container";
  const workspace = await preparation.resolveNewConversationWorkspace({
    conversationId,
    workingDir: folder,
    selectedRepository: metadata?.selected_repository,
    parentConversationId,
    inContainer,
  });
  // Other folders are the server's own, or those of a container.
  if (folder && !inContainer && !parentConversationId) {
    // Checks the resolved folder, and does so before the server is asked to create anything, so a
    // rejection ends the start here.
    await preparation.assertFolderIsOpen(workspace.workingDir);
  }
  // The options are spread first so that the values settled above replace those of the same name,
  // such as a missing conversation id. A worktree is requested only in the mode "new_worktree" and
  // if the workspace isn't isolated already.
  const request = await preparation.buildStartConversationRequestWithEncryptedSettings({
    ...options,
    settings,
    query: options.initialUserMsg,
    conversationId,
    workingDir: workspace.workingDir,
    hooksProjectDir: workspace.hooksProjectDir,
    worktree: !workspace.isolated && workspaceMode === "new_worktree",
    agentProfileId,
    llmProfileOverride: options.agentLlmProfileOverride,
    titleLlmProfile: resolveTitleLlmProfile(
      settings.title_llm_profile,
      llmProfiles,
      options.agentLlmProfileRef,
    ),
  });
  const userId = await getTelemetryDistinctId();
  // Later spreads win: origin tags replace equal tags of the request, and a container sets the
  // runtime to "docker" even if "local" was set just before. A condition that isn't met spreads
  // nothing, so its field is left out altogether.
  const { id, created_at, updated_at } = await client
    .createConversation({
      ...request,
      tags: { ...request.tags, ...buildOriginTags(metadata, folder) },
      ...(workspace.runtimeSelectable && { conversation_runtime: "local" }),
      ...(inContainer && { conversation_runtime: "docker" }),
      ...(userId && { user_id: userId }),
    })
    .catch((error) => {
      // A 409 means that the id is taken. That counts as a repeated start only if the caller
      // supplied the id; with a random one, and for other errors, the failure is passed on.
      const isRepeated = options.conversationId && isSdkHttpStatusError(error, 409);
      if (!isRepeated) throw error;
      // An earlier request got through. Only its answer did not.
      return client.getConversation(conversationId);
    });

  // Uses the id from the server's answer. A start without repository, folder or container has no
  // choice worth keeping, so nothing is stored for it.
  if (metadata?.selected_repository || folder || inContainer) {
    setStoredConversationMetadata(id, {
      selected_repository: metadata?.selected_repository ?? null,
      selected_branch: metadata?.selected_branch ?? null,
      git_provider: metadata?.git_provider ?? null,
      selected_workspace: folder || null,
      workspace_mode: workspaceMode,
    });
  }
  // The conversation exists by now, so the task is "READY" at once and shares its id. Nobody has
  // to poll for it.
  return {
    id,
    app_conversation_id: id,
    created_by_user_id: null,
    status: "READY",
    detail: null,
    agent_server_url: environment.backend.host,
    request: { initial_message: request.initial_message, plugins: plugins ?? null },
    created_at,
    updated_at,
  };
}
