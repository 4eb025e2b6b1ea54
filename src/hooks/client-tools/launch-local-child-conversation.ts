/*
 * Starts a child on the active backend, beside its parent. The parent's working directory, agent
 * profile and stored repository are gathered first and go into one launch request. That request is
 * tried in a new worktree where the parent has a repository or workspace, and in the shared
 * directory where it hasn't or where the server refuses. The result tells the agent which
 * isolation the child really got, why it differs from the wish, and whether the parent link is
 * kept.
 */
import { getCachedAgentServerVersion } from "#/api/agent-server-compatibility/agent-server-info.ts";
import { compareAgentServerVersions } from "#/api/agent-server-compatibility/agent-server-version.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { launchConversation } from "#/hooks/launch/launch-conversation.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { buildAbsoluteAppUrl } from "#/utils/browser/base-path.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { toUuid } from "#/utils/data/to-uuid.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import type {
  ChildConversationIsolation,
  ChildConversationParams,
  LaunchCall,
} from "./child-conversation-params.ts";

/** Older ones forget which conversation a child belongs to. */
const SUB_CONVERSATION_IDS_MIN_AGENT_SERVER_VERSION = "1.37.1";

/**
 * An unknown version counts as new enough, and so does one that can't be compared. "1.37.1" itself
 * compares as 0 and keeps the link, while "1.36.0" yields the note.
 */
function describeParentLink() {
  const version = getCachedAgentServerVersion();
  const minimum = SUB_CONVERSATION_IDS_MIN_AGENT_SERVER_VERSION;
  const isKept = version === null || (compareAgentServerVersions(version, minimum) ?? 0) >= 0;
  if (isKept) return { parent_link: true };
  return {
    parent_link: false,
    parent_link_note: `Agent server ${version} does not persist parent/child conversation links (needs ${minimum}); the child was created but is not linked to this conversation.`,
  };
}

const explainSharing = (reason: string) =>
  `${reason} The child was launched in this conversation's directory instead, so it can see work in progress here and the two agents may conflict over the same files.`;

/** Rather shares the parent's directory than not start. */
export async function createIsolated<Child>(
  create: (isolation: ChildConversationIsolation) => Promise<Child>,
  wanted: ChildConversationIsolation,
  hasRepository: boolean,
): Promise<{ child: Child; isolation: ChildConversationIsolation; isolationNote?: string }> {
  // Sharing that was asked for needs no note. The note comes only where the child got less
  // isolation than wanted.
  if (wanted === "shared") return { child: await create("shared"), isolation: "shared" };
  if (!hasRepository) {
    return {
      child: await create("shared"),
      isolation: "shared",
      isolationNote: explainSharing(
        "This conversation's workspace is a scratch directory with no commits, which git cannot cut a worktree from.",
      ),
    };
  }
  try {
    return { child: await create("worktree"), isolation: "worktree" };
  } catch (error) {
    // Without an answer the first child may have started all the same.
    if (getHttpStatus(error) === undefined) throw error;
    // When sharing fails as well, the worktree's error is thrown: it belongs to what the caller
    // asked for.
    const child = await create("shared").catch(() => {
      throw error;
    });
    return {
      child,
      isolation: "shared",
      isolationNote: explainSharing(
        `Creating a git worktree in this conversation's workspace failed (${getApiErrorMessage(error, String(error))}).`,
      ),
    };
  }
}

/** Starts the task on the parent's agent server, in a worktree of its workspace or right in it. */
export async function launchLocalChildConversation(
  { task, title, isolation: wantedIsolation }: ChildConversationParams,
  { parentId, toolCallId, queryClient }: LaunchCall,
) {
  // Read once before the first await, so that the parent's data and the new child stay on one
  // backend even if the user switches meanwhile.
  const environment = getActiveBackend();
  const conversations = connect(environment, AgentServerConversationService);
  const launcher = connect(environment, { launchConversation });
  const stored = getStoredConversationMetadata(parentId);
  // The two reads don't depend on each other. Should either fail, the launch ends before a child
  // has been created. The parent may be absent from the list, hence the optional access below.
  const [workspace, [parent]] = await Promise.all([
    conversations.resolveConversationWorkingDir(parentId),
    conversations.batchGetAppConversations([parentId]),
  ]);
  // The model profile is handed on only from a parent of kind "velquin". For others the expression
  // gives false, which the last part turns into undefined.
  const context = {
    queryClient,
    backendId: environment.backend.id,
    orgId: environment.orgId,
    agentProfileId: parent?.launched_agent_profile?.agent_profile_id,
    llmProfile: (parent?.agent_kind === "velquin" && parent.active_profile) || undefined,
  };
  // Called up to twice by createIsolated, with the same conversation id both times. Only
  // workspaceMode differs between the attempts.
  const create = (isolation: ChildConversationIsolation) =>
    launcher.launchConversation(context, {
      // Of a call that is carried out again, the server gives the same child.
      conversationId: toUuid(`${parentId}/${toolCallId}`),
      initialUserMsg: task,
      metadata: stored && {
        selected_repository: stored.selected_repository,
        selected_branch: stored.selected_branch,
        git_provider: stored.git_provider,
      },
      workingDirOverride: workspace,
      workspaceMode: isolation === "shared" ? "local_repo" : "new_worktree",
      parentConversationId: parentId,
    });
  // A stored repository or workspace is taken as the sign that git has something to cut a worktree
  // from. With neither, the directory counts as scratch.
  const { child, isolation, isolationNote } = await createIsolated(
    create,
    wantedIsolation,
    Boolean(stored?.selected_repository || stored?.selected_workspace),
  );

  // The launch may answer with a start task, whose own id isn't that of the conversation if it
  // names one.
  const id = child.app_conversation_id ?? child.id;
  // The child is already running here, so a failed rename is swallowed and not reported as a
  // failed launch.
  if (title) {
    // Without it the child names itself.
    await conversations.updateConversationTitle(id, title).catch(() => {});
  }
  // An undefined isolation_note drops out when the result is turned into JSON.
  return {
    status: "launched",
    target: "local",
    conversation_id: id,
    url: buildAbsoluteAppUrl(`/conversations/${encodePathSegment(id)}`, window.location.origin),
    initial_status: child.status,
    title,
    workspace,
    isolation,
    isolation_note: isolationNote,
    ...describeParentLink(),
  } as const;
}
