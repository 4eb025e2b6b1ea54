/*
 * Collects the messages returned in one conversation on the active backend, removes them from the
 * pending store and hands their texts, images and files to the composer in a single restore. If
 * one of them was a start message that came back with a reason, an error with its own code is set
 * as well.
 */
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n, VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { isReturnedIn } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";

/** A first message whose files couldn't be uploaded waits in the conversation's composer. */
export const START_UPLOAD_FAILED_CODE = "StartupAttachmentUploadFailed";

/** Gives the composer of the open conversation back what could not be sent, and what the user wants back. */
export function recoverStartTaskAttachments(conversationId: string): void {
  const { pendingMessages, removePendingMessage } = usePendingMessageStore.getState();
  const returned = pendingMessages.filter(isReturnedIn(conversationId, getActiveBackend()));
  // Without this an empty text would be restored to the composer.
  if (returned.length === 0) return;
  for (const { id } of returned) removePendingMessage(id);
  // A blank text becomes an empty array, which flatMap drops: "Look" and "" give "Look", while "A"
  // and "B" are joined by a blank line.
  const text = returned.flatMap((message) => message.text.trim() || []).join("\n\n");
  useConversationStore.getState().restoreMessageToInput(text, conversationId, {
    images: returned.flatMap(({ images }) => images),
    files: returned.flatMap(({ files }) => files),
    imagesMarkedUploadAsFile: returned.flatMap((message) => message.imagesMarkedUploadAsFile),
  });
  const hasStartFailed = returned.some(
    (message) =>
      message.isStartTaskMessage && message.status === "returned" && message.errorMessage,
  );
  if (!hasStartFailed) return;
  useErrorMessageStore
    .getState()
    .setErrorMessage(
      i18n.t(I18nKey.CONVERSATION$START_UPLOAD_FAILED, { ns: VELQUIN_I18N_NAMESPACE }),
      "conversation",
      START_UPLOAD_FAILED_CODE,
    );
}
