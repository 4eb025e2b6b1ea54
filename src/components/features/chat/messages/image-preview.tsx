/*
 * Shows an image as a square button that opens it in a lightbox. If the picture gate holds the
 * address back, a button to release it stands in its place, and neither the square nor the
 * lightbox is rendered until the gate lets it through.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { OutsidePictureButton } from "#/components/blocks/markdown/outside-picture-button.tsx";
import { usePictureGate } from "#/components/blocks/markdown/outside-pictures.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { ImageLightbox } from "./image-lightbox.tsx";

export type ImageSize = "small" | "large";

/** A small square of an image, which opens it whole. */
export function ImagePreview({ src, size = "small" }: { src: string; size?: ImageSize }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  const { isWaiting, showPicture } = usePictureGate();
  // Has to stay below the hooks, whose order must not change between renders. While the address
  // waits, no img element is created here that would make the browser load it.
  if (isWaiting(src))
    return <OutsidePictureButton address={src} onClick={() => showPicture(src)} />;
  return (
    <>
      <button
        type="button"
        aria-label={t(I18nKey.BUTTON$VIEW_FULL_SIZE_IMAGE)}
        onClick={() => setIsOpen(true)}
        className="shrink-0 cursor-zoom-in"
      >
        <img
          src={src}
          alt=""
          className={cn(
            "border-border rounded-lg border object-cover",
            size === "small" ? "size-15.5" : "size-25",
          )}
        />
      </button>
      {isOpen && <ImageLightbox src={src} onClose={() => setIsOpen(false)} />}
    </>
  );
}
