import { useConversationStore } from "#/stores/conversation-store.ts";

/** Gives a message that couldn't be sent back to the composer, with all that went with it. */
export function restoreMessage(text: string, attachments: readonly File[]): void {
  const store = useConversationStore.getState();
  const images = attachments.filter(({ type }) => type.startsWith("image/"));
  store.addImages(images);
  store.addFiles(attachments.filter((file) => !images.includes(file)));
  store.restoreMessageToInput(text);
}

/** Images that the user wants uploaded rather than shown to the agent keep their mark. */
export function markUploadedAsFile(names: readonly string[]): void {
  const { imagesMarkedUploadAsFile, toggleImageUploadAsFile } = useConversationStore.getState();
  names.filter((name) => !imagesMarkedUploadAsFile.includes(name)).forEach(toggleImageUploadAsFile);
}
