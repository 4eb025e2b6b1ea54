/*
 * Reads the images that are to be embedded as data URLs and stores them with the text as a pending
 * message of the conversation.
 */
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { readFileAsDataUrl, splitImagesForUpload } from "#/utils/attachments.ts";

/** Shows the first message while its conversation is still being prepared. */
export async function enqueueStartMessage(
  conversationId: string,
  {
    text,
    images,
    imagesMarkedUploadAsFile,
  }: { text: string; images: readonly File[]; imagesMarkedUploadAsFile: readonly string[] },
): Promise<void> {
  const { imagesToEmbed } = splitImagesForUpload(images, imagesMarkedUploadAsFile);
  // Keeps the images' order. If one cannot be read, the promise rejects and nothing is enqueued.
  const imageUrls = await Promise.all(imagesToEmbed.map(readFileAsDataUrl));
  usePendingMessageStore.getState().enqueuePendingMessage({ conversationId, text, imageUrls });
}
