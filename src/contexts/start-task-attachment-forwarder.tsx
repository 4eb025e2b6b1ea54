import { useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { isRetryableError } from "#/api/with-retry.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { isTransitionalStatus } from "#/utils/conversations/execution-status.ts";

const POLL_INTERVAL_MS = 3000;
const MAX_RETRIES = 3;

/** Sends a start's first message as soon as there is a conversation, wherever the user is by then. */
export default function StartTaskAttachmentForwarder({ taskId }: { taskId: string }) {
  const { data: task, error } = useQuery({
    queryKey: CONVERSATION_QUERY_KEYS.startTask(taskId),
    queryFn: () => AgentServerConversationService.getStartTask(taskId),
    retry: (failureCount, failure) => failureCount < MAX_RETRIES && isRetryableError(failure),
    refetchInterval: ({ state }) =>
      state.status !== "error" && isTransitionalStatus(state.data?.status) && POLL_INTERVAL_MS,
    refetchIntervalInBackground: true,
    meta: { disableToast: true },
  });

  const readError = error ? getApiErrorMessage(error, i18n.t(I18nKey.ERROR$GENERIC)) : undefined;
  useEffect(() => {
    const { byTaskId, setPendingTaskAttachments } = usePendingTaskAttachmentsStore.getState();
    const entry = byTaskId[taskId];
    if (!entry || entry.readError === readError) return;
    setPendingTaskAttachments(taskId, { ...entry, readError });
  }, [taskId, readError]);

  const conversationId = task?.status === "READY" ? task.app_conversation_id : null;
  useEffect(() => {
    if (!conversationId) return;
    // The entry tells of the failure.
    flushPendingTaskAttachments(taskId, conversationId).catch(() => {});
  }, [taskId, conversationId]);
  return null;
}
