/*
 * Lays out image previews in a row that scrolls sideways, with an arrow at each end that is bright
 * while images are hidden there. The arrows are only signs and do nothing when clicked.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { useRef } from "react";
import { useScrollFade } from "#/hooks/page/use-scroll-fade.ts";
import { cn } from "#/utils/cn.ts";
import { ImagePreview, type ImageSize } from "./image-preview.tsx";

/** Images in one line. When they don't fit, arrows show at which ends there are more. */
export function ImageCarousel({
  size = "small",
  images,
}: {
  size?: ImageSize;
  images: readonly string[];
}) {
  const scrollerRef = useRef<HTMLDivElement>(null);
  const hidden = useScrollFade(scrollerRef, images.length);
  // Both arrows come and go together. At an end that has been reached the arrow is dimmed, not
  // removed, so the images don't shift while the reader scrolls.
  const isOverflowing = hidden.left || hidden.right;
  return (
    <div className="flex items-center gap-1 pt-2">
      {isOverflowing && <ChevronLeft aria-hidden size={16} className={getArrowLook(hidden.left)} />}
      <div
        ref={scrollerRef}
        className={cn("flex min-w-0 overflow-x-auto", size === "small" ? "gap-2" : "gap-4")}
      >
        {images.map((src, index) => (
          <ImagePreview key={index} src={src} size={size} />
        ))}
      </div>
      {isOverflowing && (
        <ChevronRight aria-hidden size={16} className={getArrowLook(hidden.right)} />
      )}
    </div>
  );
}

/**
 * May stand below the component that uses it, because it is first called on rendering, when the
 * module has been loaded.
 */
const getArrowLook = (isActive: boolean) =>
  cn("shrink-0", isActive ? "text-foreground" : "text-text-subtle opacity-50");
