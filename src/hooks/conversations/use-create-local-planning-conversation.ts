import { useMutation, useQueryClient } from "@tanstack/react-query";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { invalidateConversationQueries } from "./cached-conversations.ts";
import {
  CONVERSATION_QUERY_KEYS,
  LOCAL_PLANNING_CONVERSATION_QUERY_KEYS,
} from "#/hooks/query-keys.ts";

export function useCreateLocalPlanningConversation() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: LOCAL_PLANNING_CONVERSATION_QUERY_KEYS.create,
    mutationFn: (request: { parentConversationId: string; initialMessage?: string }) =>
      AgentServerConversationService.createLocalPlanningConversation(
        request.parentConversationId,
        request.initialMessage,
      ),
    onSuccess(_planner, { parentConversationId }) {
      void invalidateConversationQueries(queryClient, parentConversationId);
      void queryClient.invalidateQueries({ queryKey: CONVERSATION_QUERY_KEYS.subConversations });
    },
  });
}
