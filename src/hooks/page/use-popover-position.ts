import { type RefObject, useLayoutEffect, useState } from "react";

const VIEWPORT_MARGIN_PX = 8;
const ANCHOR_GAP_PX = 4;

type PopoverPosition = { top: number; left: number; width: number };

/** Moves a left edge so that an element of that width keeps its distance from both sides. */
export function clampToViewport(x: number, width: number, margin = VIEWPORT_MARGIN_PX): number {
  return Math.max(margin, Math.min(x, window.innerWidth - margin - width));
}

function placeBelow(anchor: Element, targetWidth: number): PopoverPosition {
  const box = anchor.getBoundingClientRect();
  const width = Math.min(targetWidth, window.innerWidth - 2 * VIEWPORT_MARGIN_PX);
  return {
    top: box.bottom + ANCHOR_GAP_PX,
    left: clampToViewport(box.right - width, width),
    width,
  };
}

/**
 * Where a popover of fixed position belongs that hangs below its anchor but is drawn outside of a
 * container that would cut it off. Null while it is closed or not wanted there.
 */
export function usePopoverPosition(
  anchorRef: RefObject<Element | null>,
  { open, enabled, targetWidth = 256 }: { open: boolean; enabled: boolean; targetWidth?: number },
): PopoverPosition | null {
  const [position, setPosition] = useState<PopoverPosition | null>(null);
  useLayoutEffect(() => {
    if (!open || !enabled) return;
    const update = () => {
      if (anchorRef.current) setPosition(placeBelow(anchorRef.current, targetWidth));
    };
    update();
    window.addEventListener("resize", update);
    // Capturing, since the scrolling of an inner container does not bubble.
    window.addEventListener("scroll", update, true);
    return () => {
      window.removeEventListener("resize", update);
      window.removeEventListener("scroll", update, true);
    };
  }, [anchorRef, open, enabled, targetWidth]);
  return open && enabled ? position : null;
}
