/*
 * Shows the attachments held in the conversation store as one row that scrolls sideways: finished
 * files, files still loading, finished images, then images still loading. It keeps no state of its
 * own; the buttons of a chip or thumbnail call the store's actions, and the changed lists bring
 * the next render. Entries that are still loading are plain names and get no callback for removal.
 */
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { FilePreviewChip } from "./file-preview-chip.tsx";
import { ImagePreviewThumbnail } from "./image-preview-thumbnail.tsx";

export function AttachmentPreviewList() {
  const files = useConversationStore((store) => store.files);
  const images = useConversationStore((store) => store.images);
  const loadingFiles = useConversationStore((store) => store.loadingFiles);
  const loadingImages = useConversationStore((store) => store.loadingImages);
  const uploadedAsFile = useConversationStore((store) => store.imagesMarkedUploadAsFile);
  // Taken without a subscription, since these are actions and not data to draw. Removal goes by
  // position, so the index must come from the whole list as the store holds it; a filtered or
  // sorted copy would remove the wrong entry.
  const { removeFile, removeImage, toggleImageUploadAsFile } = useConversationStore.getState();

  // Loading names count too: a single loading image with the other three lists empty still shows
  // the row.
  if ([files, images, loadingFiles, loadingImages].every((list) => list.length === 0)) return null;
  return (
    <div data-testid="attachments" className="-mt-1 flex gap-2 overflow-x-auto pe-2 pt-2.5 pb-1">
      {files.map(({ name }, index) => (
        <FilePreviewChip key={name} name={name} onRemove={() => removeFile(index)} />
      ))}
      {loadingFiles.map((name) => (
        <FilePreviewChip key={`loading ${name}`} name={name} />
      ))}
      {images.map((image, index) => (
        <ImagePreviewThumbnail
          key={image.name}
          image={image}
          onRemove={() => removeImage(index)}
          isUploadedAsFile={uploadedAsFile.includes(image.name)}
          onToggleUploadAsFile={() => toggleImageUploadAsFile(image.name)}
        />
      ))}
      {loadingImages.map((name) => (
        <div
          key={`loading ${name}`}
          className="border-border flex size-14 shrink-0 items-center justify-center rounded-lg border"
        >
          <LoadingSpinner size="small" className="size-5" outerClassName="size-5" />
        </div>
      ))}
    </div>
  );
}
