/*
 * Draws an image, or a button in its place while the picture gate holds back its address.
 */
import type { ComponentProps } from "react";
import { OutsidePictureButton } from "./outside-picture-button.tsx";
import { usePictureGate } from "./outside-pictures.ts";

export function MarkdownImage(attributes: ComponentProps<"img">) {
  const { src, alt } = attributes;
  const { isWaiting, showPicture } = usePictureGate();
  // The sanitiser may have taken the address away; then the image is drawn with what is left, such
  // as its alt text.
  if (!src || !isWaiting(src)) return <img {...attributes} />;
  return <OutsidePictureButton address={src} label={alt} onClick={() => showPicture(src)} />;
}
