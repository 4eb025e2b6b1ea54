/*
 * Shows one image in a modal, limited to 90% of the window each way without distortion, and hands
 * onClose to both the backdrop and the close button; whether it is mounted is up to the caller.
 */
import { useTranslation } from "react-i18next";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** An image as large as the window allows. */
export function ImageLightbox({ src, onClose }: { src: string; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Serves both as the name of the modal and as the alternative text of the image.
  const label = t(I18nKey.IMAGE$FULL_SIZE_PREVIEW);
  return (
    <ModalBackdrop onClose={onClose} aria-label={label}>
      <img src={src} alt={label} className="max-h-[90vh] max-w-[90vw] rounded-lg object-contain" />
      <ModalCloseButton
        onClose={onClose}
        className="bg-surface text-foreground end-2 top-2 rounded-full p-2"
      />
    </ModalBackdrop>
  );
}
