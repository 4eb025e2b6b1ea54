/*
 * Previews an attached image straight from its `File`, with controls to remove it and to have it
 * uploaded as a file. Both decisions belong to the caller; this only manages the address that the
 * image is shown from.
 */
import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { RemoveAttachmentButton } from "./remove-attachment-button.tsx";
import { UploadAsFileToggle } from "./upload-as-file-toggle.tsx";

/** The browser holds the file for as long as it is shown. */
const useImageSource = (file: File) =>
  useCallback(
    (element: HTMLImageElement) => {
      // Each address made here needs the cleanup below, or the browser would keep the file in
      // memory. Another `file` makes another callback, so React cleans up the old address before
      // it sets the new one.
      const address = URL.createObjectURL(file);
      element.src = address;
      return () => {
        // Or the browser would go on looking for it.
        element.removeAttribute("src");
        URL.revokeObjectURL(address);
      };
    },
    [file],
  );

export function ImagePreviewThumbnail({
  image,
  onRemove,
  isUploadedAsFile,
  onToggleUploadAsFile,
}: {
  image: File;
  onRemove: () => void;
  isUploadedAsFile: boolean;
  onToggleUploadAsFile: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="group relative size-14 shrink-0">
      <img
        ref={useImageSource(image)}
        alt={image.name}
        title={image.name}
        className="border-border size-full rounded-lg border object-cover"
      />
      <UploadAsFileToggle active={isUploadedAsFile} onToggle={onToggleUploadAsFile} />
      <RemoveAttachmentButton onClick={onRemove} ariaLabel={t(I18nKey.BUTTON$REMOVE_IMAGE)} />
    </div>
  );
}
