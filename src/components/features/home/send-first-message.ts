import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type { CreateConversationResult } from "#/hooks/conversations/use-create-conversation.ts";
import { sendMessageWithAttachments } from "#/hooks/sending/send-message-with-attachments.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import type { ComposerAttachments } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { readFileAsDataUrl, splitImagesForUpload } from "#/utils/conversations/attachments.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";
import { displayErrorToast } from "#/utils/browser/toasts.tsx";

export type FirstMessage = ComposerAttachments & { content: string };

export const hasAttachments = ({ images, files }: ComposerAttachments): boolean =>
  images.length + files.length > 0;

/** Shows the message while its conversation is still being prepared. */
async function showPending(
  conversationId: string,
  { content: text, images, imagesMarkedUploadAsFile }: FirstMessage,
): Promise<void> {
  const { imagesToEmbed } = splitImagesForUpload(images, imagesMarkedUploadAsFile);
  const reads = await Promise.allSettled(imagesToEmbed.map(readFileAsDataUrl));
  // One that can't be read is reported when the message is sent.
  const imageUrls = reads.flatMap((read) => (read.status === "fulfilled" ? [read.value] : []));
  usePendingMessageStore.getState().enqueuePendingMessage({ conversationId, text, imageUrls });
}

/**
 * A text alone has gone with the request that made the conversation. Files follow it: now, or when
 * the start task has come to its end. Never fails: the new conversation gives back what it didn't get.
 */
export async function sendFirstMessage(
  { conversation_id: conversationId, task_id: taskId }: CreateConversationResult,
  message: FirstMessage,
  { backend, orgId }: ActiveBackend,
): Promise<void> {
  const { setPendingTaskAttachments } = usePendingTaskAttachmentsStore.getState();
  const entry = { ...message, backendId: backend.id, orgId };
  const isWithFiles = hasAttachments(message);
  if (isTaskConversationId(conversationId)) {
    if (isWithFiles) setPendingTaskAttachments(taskId, entry);
    if (isWithFiles || message.content) await showPending(conversationId, message);
    return;
  }
  if (!isWithFiles) return;
  try {
    await sendMessageWithAttachments({ conversationId, ...message });
  } catch (failure) {
    const error = getRequestErrorMessage(failure, i18n.t(I18nKey.ERROR$GENERIC));
    displayErrorToast(error);
    const failed = { conversationId, error, recoverInConversation: true };
    setPendingTaskAttachments(taskId, { ...entry, ...failed });
  }
}
