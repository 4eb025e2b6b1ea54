import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { assertActiveEnvironment } from "#/api/conversation-service/assert-active-environment.ts";
import { toTaskConversationId } from "#/hooks/launch/start-task-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { getI18n, i18n, waitForI18n } from "#/i18n/index.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  type PendingTaskAttachments,
  usePendingTaskAttachmentsStore,
} from "#/stores/pending-task-attachments-store.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { sendMessageWithAttachments } from "./send-message-with-attachments.ts";

const flushes = new Map<string, Promise<void>>();

async function sendEntry(
  taskId: string,
  conversationId: string,
  { backendId, orgId, ...message }: PendingTaskAttachments,
): Promise<void> {
  // The message is written in the user's language.
  await waitForI18n(getI18n());
  const { backend } = getActiveBackend();
  // Another address or key of the same backend does no harm before anything has begun.
  if (backendId) assertActiveEnvironment({ backend: { ...backend, id: backendId }, orgId });
  const sent = await sendMessageWithAttachments({ ...message, conversationId, mustHaveAll: true });
  usePendingMessageStore.getState().setSentContent(toTaskConversationId(taskId), sent);
}

async function flush(taskId: string, conversationId: string): Promise<void> {
  const { byTaskId, setPendingTaskAttachments, consumePendingTaskAttachments } =
    usePendingTaskAttachmentsStore.getState();
  const entry = byTaskId[taskId];
  if (!entry) return;
  if (entry.error) throw new Error(entry.error);
  try {
    setPendingTaskAttachments(taskId, { ...entry, conversationId });
    await sendEntry(taskId, conversationId, entry);
    consumePendingTaskAttachments(taskId);
  } catch (failure) {
    const error = getApiErrorMessage(failure, i18n.t(I18nKey.ERROR$GENERIC));
    const recovery = { conversationId, error, recoverInConversation: true };
    setPendingTaskAttachments(taskId, { ...entry, ...recovery });
    throw failure;
  }
}

/** Sends what has waited for the task's conversation, once, however many ask for it. */
export function flushPendingTaskAttachments(taskId: string, conversationId: string): Promise<void> {
  const running = flushes.get(taskId);
  if (running) return running;
  const started = flush(taskId, conversationId).finally(() => flushes.delete(taskId));
  flushes.set(taskId, started);
  return started;
}
