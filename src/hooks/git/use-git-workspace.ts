/*
 * Lets callers put questions to git on the open conversation's server without knowing where it is.
 * The conversation's record supplies the address, the session key and the folder, and `ask` hands
 * them to the caller's function together with a connected service. The same values make up
 * `scope`, so an answer cached under it isn't taken for another conversation or folder.
 */
import { AgentServerGitService } from "#/api/git/agent-server-git-service.ts";
import { type Connected, connect } from "#/api/connect.ts";
import type { ConversationServer } from "#/api/workspace-files/agent-server-runtime-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useIsRuntimeReady } from "#/hooks/use-is-runtime-ready.ts";
import { resolveWorkspaceDir } from "#/utils/conversations/resolve-workspace-dir.ts";

/**
 * The caller decides which service method to use; the place to ask about comes from the hook.
 */
type GitQuestion<Answer> = (
  git: Connected<typeof AgentServerGitService>,
  conversation: ConversationServer,
  directory: string,
) => Promise<Answer>;

export type GitWorkspace = {
  ask: <Answer>(question: GitQuestion<Answer>) => Promise<Answer>;
  /** Belongs to the key of every answer. */
  scope: readonly unknown[];
  /** The server can answer now. */
  isReady: boolean;
};

/** The way to what git says about the open conversation's workspace. */
export function useGitWorkspace(): GitWorkspace {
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
    // Being async, this reports a missing ID as a rejected promise. The address and key aren't
    // checked and are undefined until the record has loaded, so wait for `isReady` before asking.
    async ask(question) {
      if (conversationId === null) throw new Error("No conversation ID");
      const conversation = { conversationId, conversationUrl, sessionApiKey };
      return question(connect(active, AgentServerGitService), conversation, directory);
    },
    scope: [conversationId, conversationUrl, sessionApiKey, directory],
    isReady: isRuntimeReady && conversationId !== null,
  };
}
