/*
 * Creates a planning conversation for a parent conversation and reports back through callbacks.
 * `onCreated` gets the new id as soon as the request succeeds, and `onInitialized` follows once
 * the queries of the parent and the sub-conversations have been invalidated.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { invalidateConversationQueries } from "#/hooks/query/cached-conversations.ts";
import {
  CONVERSATION_QUERY_KEYS,
  LOCAL_PLANNING_CONVERSATION_QUERY_KEYS,
} from "#/hooks/query/query-keys.ts";

type Callbacks = {
  onCreated: (conversationId: string) => void;
  /** The page knows the new conversation by now. */
  onInitialized: () => void;
  /**
   * Also called when `onSuccess` throws, so it can come after `onCreated`.
   */
  onFailed: () => void;
};

export function useCreateLocalPlanningConversation({
  onCreated,
  onInitialized,
  onFailed,
}: Callbacks) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: LOCAL_PLANNING_CONVERSATION_QUERY_KEYS.create,
    mutationFn: (request: { parentConversationId: string; initialMessage?: string }) =>
      AgentServerConversationService.createLocalPlanningConversation(
        request.parentConversationId,
        request.initialMessage,
      ),
    async onSuccess({ id }, { parentConversationId }) {
      onCreated(id);
      // Awaited, so the mutation stays pending until the active queries have been fetched again.
      await Promise.all([
        invalidateConversationQueries(queryClient, parentConversationId),
        queryClient.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.subConversations }),
      ]);
      onInitialized();
    },
    onError: onFailed,
  });
}
