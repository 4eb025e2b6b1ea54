import { AgentServerGitService, type GitConversation } from "#/api/git/agent-server-git-service.ts";
import { type Connected, connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { resolveWorkspaceDir } from "#/utils/conversations/resolve-workspace-dir.ts";

/** What every question to git about the open conversation needs. */
export function useGitWorkspace(): {
  conversation: GitConversation;
  directory: string;
  git: Connected<typeof AgentServerGitService>;
  /** Belongs to the key of every answer. */
  scope: readonly unknown[];
  isReady: boolean;
} {
  const active = useActiveBackend();
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  const isRuntimeReady = useIsRuntimeReady();
  const conversationUrl = record?.conversation_url;
  const sessionApiKey = record?.session_api_key;
  const directory = resolveWorkspaceDir(
    record?.selected_repository,
    record?.workspace?.working_dir,
  );
  return {
    conversation: { conversationId: conversationId ?? undefined, conversationUrl, sessionApiKey },
    directory,
    git: connect(active, AgentServerGitService),
    scope: [conversationId, conversationUrl, sessionApiKey, directory],
    isReady: isRuntimeReady && conversationId !== null,
  };
}
