/*
 * Resumes a conversation through a mutation and keeps the cached lists in step with it. List
 * requests under way are cancelled first, a success writes the running status into the cache at
 * once, and the invalidation at the end follows success and failure alike.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import {
  invalidateConversationQueries,
  setCachedExecutionStatus,
} from "#/hooks/conversations/cached-conversations.ts";
import { resumeConversation } from "#/hooks/conversations/resume-conversation.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { ExecutionStatus } from "#/utils/conversations/execution-status.ts";

/** Wakes the conversation's sandbox or agent. */
export function useStartConversation() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: ["start-conversation"],
    mutationFn: ({ conversationId }: { conversationId: string }) =>
      resumeConversation(conversationId),
    // An answer that was on its way would show the status from before.
    onMutate: () => queryClient.cancelQueries({ queryKey: CONVERSATION_QUERY_KEYS.lists }),
    onSuccess(_answer, { conversationId }) {
      // The error from before the start no longer holds once the resume has succeeded. After a
      // failure it stays.
      useErrorMessageStore.getState().removeErrorMessage();
      setCachedExecutionStatus(queryClient, conversationId, ExecutionStatus.RUNNING);
    },
    onSettled: (_answer, _error, { conversationId }) =>
      invalidateConversationQueries(queryClient, conversationId),
  });
}
