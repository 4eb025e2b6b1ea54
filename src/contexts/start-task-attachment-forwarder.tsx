import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { isRetryableError } from "#/api/with-retry.ts";
import { toTaskConversationId } from "#/hooks/conversations/start-task-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { isTransitionalStatus } from "#/utils/conversations/execution-status.ts";

const POLL_INTERVAL_MS = 3000;
const MAX_RETRIES = 3;

/** Sends a start's first message as soon as there is a conversation, wherever the user is by then. */
export default function StartTaskAttachmentForwarder({ taskId }: { taskId: string }) {
  const { data: task } = useQuery({
    queryKey: CONVERSATION_QUERY_KEYS.startTask(taskId),
    queryFn: () => AgentServerConversationService.getStartTask(taskId),
    retry: (failureCount, failure) => failureCount < MAX_RETRIES && isRetryableError(failure),
    refetchInterval: ({ state }) =>
      state.status !== "error" && isTransitionalStatus(state.data?.status) && POLL_INTERVAL_MS,
    refetchIntervalInBackground: true,
    meta: { disableToast: true },
  });

  const conversationId = task?.status === "READY" ? task.app_conversation_id : null;
  useEffect(() => {
    if (conversationId) {
      void flushPendingTaskAttachments(toTaskConversationId(taskId), conversationId);
    }
  }, [taskId, conversationId]);
  return null;
}
