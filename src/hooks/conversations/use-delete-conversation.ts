import { useMutation, useQueryClient } from "@tanstack/react-query";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import {
  type ConversationDeletionScope,
  createConversationDeletionScope,
} from "#/api/conversation-service/delete-conversation.ts";
import { refreshConversationLists } from "#/hooks/launch/refresh-conversation-lists.ts";
import { removeCachedConversation } from "./cached-conversations.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { clearConversationState } from "#/utils/conversations/conversation-local-storage.ts";

type Deletion = {
  conversationId: string;
  deletionScope?: ConversationDeletionScope;
  /** The server can't read the conversation. */
  broken?: boolean;
};

export function useDeleteConversation() {
  const queryClient = useQueryClient();
  const queryKey = CONVERSATION_QUERY_KEYS.lists;
  return useMutation({
    async mutationFn({ conversationId, deletionScope, broken }: Deletion) {
      const scope = deletionScope ?? createConversationDeletionScope();
      await AgentServerConversationService.deleteConversation(
        conversationId,
        scope,
        broken ? { broken } : undefined,
      );
      const key = sessionActivityKey(scope.backend.id, scope.orgId, conversationId);
      useSessionActivityStore.getState().remove(key);
    },
    async onMutate({ conversationId }) {
      await queryClient.cancelQueries({ queryKey });
      const lists = queryClient.getQueriesData({ queryKey });
      removeCachedConversation(queryClient, conversationId);
      return { lists };
    },
    onSuccess: (_answer, { conversationId }) => clearConversationState(conversationId),
    onError: (_error, _deletion, context) =>
      context?.lists.forEach(([key, list]) => queryClient.setQueryData(key, list)),
    onSettled: () => refreshConversationLists(queryClient),
  });
}
