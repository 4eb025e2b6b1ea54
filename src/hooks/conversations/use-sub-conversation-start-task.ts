/*
 * Reads a start task again and again until its status is no longer transitional, then spreads the
 * last answer into separate fields. Nothing is read until both ids are there, though the parent's
 * id isn't part of the request.
 */
import { useQuery } from "@tanstack/react-query";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { isTransitionalStatus } from "#/utils/conversations/execution-status.ts";

const POLL_INTERVAL_MS = 3000;

/** Follows the task that prepares a conversation's planner. */
export function useSubConversationStartTask(
  taskId: string | null | undefined,
  parentConversationId: string | null | undefined,
) {
  const query = useQuery({
    queryKey: ["sub-conversation-task", taskId],
    queryFn: () => (taskId ? AgentServerConversationService.getStartTask(taskId) : null),
    enabled: Boolean(taskId && parentConversationId),
    // Asked anew after each answer: a transitional status plans the next read in 3000 ms, and
    // false ends the polling.
    refetchInterval: ({ state }) =>
      isTransitionalStatus(state.data?.status) ? POLL_INTERVAL_MS : false,
    retry: false,
  });
  const task = query.data;
  return {
    task,
    taskStatus: task?.status,
    taskDetail: task?.detail,
    taskError: query.error,
    isLoadingTask: query.isLoading,
    subConversationId: task?.app_conversation_id,
  };
}
