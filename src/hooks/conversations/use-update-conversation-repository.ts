/*
 * Records a new choice of repository through the shared conversation change, which gets a way to
 * send it, to apply it to a cached record and to undo it. The four fields of the selection belong
 * together: they are sent, shown and taken back as one.
 */
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import type { RepositorySelection } from "#/types/app-conversation.ts";
import { useConversationChange } from "./use-conversation-change.ts";

type RepositoryChange = { conversationId: string; selection: RepositorySelection };

/** Only notes on which repository a conversation works. The agent has to be asked to clone it. */
export function useUpdateConversationRepository() {
  const environment = useActiveBackend();
  return useConversationChange<RepositoryChange>({
    failure: I18nKey.CONVERSATION$FAILED_TO_UPDATE_REPOSITORY,
    send: ({ conversationId, selection }) =>
      connect(environment, AgentServerConversationService).updateConversationRepository(
        conversationId,
        selection.selected_repository,
        selection.selected_branch,
        selection.git_provider,
        selection.git_provider_id,
      ),
    apply: (conversation, { selection }) => ({ ...conversation, ...selection }),
    // If x was changed to y and the record now says z, a later choice has won and stays. If it
    // still says y, the four fields go back to x's values, while the rest of the current record is
    // kept.
    undo(now, before, after) {
      if (now.selected_repository !== after.selected_repository) return now;
      const { selected_repository, selected_branch, git_provider, git_provider_id } = before;
      return { ...now, selected_repository, selected_branch, git_provider, git_provider_id };
    },
  });
}
