import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { toTaskConversationId } from "#/hooks/launch/start-task-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n, VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  isReturnedIn,
  usePendingTaskAttachmentsStore,
} from "#/stores/pending-task-attachments-store.ts";

/** A first message whose files couldn't be uploaded waits in the conversation's composer. */
export const START_UPLOAD_FAILED_CODE = "StartupAttachmentUploadFailed";

export function removePendingMessagesOf(conversationId: string): void {
  const { pendingMessages, removePendingMessage } = usePendingMessageStore.getState();
  pendingMessages
    .filter((message) => message.conversationId === conversationId)
    .forEach(({ id }) => removePendingMessage(id));
}

/** Gives the draft and files of a failed start to the composer of the conversation that it made. */
export function recoverStartTaskAttachments(conversationId: string): void {
  const active = getActiveBackend();
  const { byTaskId, consumePendingTaskAttachments } = usePendingTaskAttachmentsStore.getState();
  for (const [taskId, entry] of Object.entries(byTaskId)) {
    if (!isReturnedIn(conversationId, entry, active)) continue;
    consumePendingTaskAttachments(taskId);
    useConversationStore.getState().setMessageToSend(entry.content, "conversation", entry);
    useErrorMessageStore
      .getState()
      .setErrorMessage(
        i18n.t(I18nKey.CONVERSATION$START_UPLOAD_FAILED, { ns: VELQUIN_I18N_NAMESPACE }),
        "conversation",
        START_UPLOAD_FAILED_CODE,
      );
    removePendingMessagesOf(toTaskConversationId(taskId));
  }
}
