import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { makeNamesUnique, validateAttachments } from "#/utils/conversations/attachments.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

/** Drawings go as files: they can hold scripts, which would run where the page shows them by itself. */
const isImageFile = ({ type }: File): boolean =>
  type.startsWith("image/") && type !== "image/svg+xml";

/** A file may have gone since it was chosen; better to hear of it now than when the message is sent. */
async function keepReadable(files: File[], kind: "file" | "image"): Promise<File[]> {
  const reads = await Promise.allSettled(files.map((file) => file.arrayBuffer()));
  return files.filter((file, index) => {
    const read = reads[index];
    if (read?.status !== "rejected") return true;
    const reason = read.reason instanceof Error ? read.reason.message : String(read.reason);
    displayErrorToast(`Failed to process ${kind} ${file.name}: ${reason}`);
    return false;
  });
}

/** Adds files to the message that is being written. Tells the user itself what can't be added. */
export function useChatFileUpload() {
  const { currentPath, getCurrentPath } = useNavigation();

  async function handleUpload(chosen: File[]): Promise<void> {
    const store = useConversationStore.getState();
    const attached = [...store.images, ...store.files];
    const validation = validateAttachments(chosen, attached);
    if (!validation.isValid) {
      displayErrorToast(`Error: ${validation.errorMessage}`);
      return;
    }
    // Also apart from those that are still being read.
    const added = makeNamesUnique(chosen, [
      ...attached.map(({ name }) => name),
      ...store.loadingImages,
      ...store.loadingFiles,
    ]);
    const images = added.filter(isImageFile);
    const files = added.filter((file) => !isImageFile(file));
    store.markImagesAsPasted(images.map(({ name }) => name));
    images.forEach(({ name }) => store.addImageLoading(name));
    files.forEach(({ name }) => store.addFileLoading(name));
    const [readImages, readFiles] = await Promise.all([
      keepReadable(images, "image"),
      keepReadable(files, "file"),
    ]);
    // A slow disk gives the user time to go to another conversation, which must not get them.
    if (getCurrentPath && getCurrentPath() !== currentPath) return;
    store.addImages(readImages);
    store.addFiles(readFiles);
    images.forEach(({ name }) => store.removeImageLoading(name));
    files.forEach(({ name }) => store.removeFileLoading(name));
  }
  return { handleUpload };
}
