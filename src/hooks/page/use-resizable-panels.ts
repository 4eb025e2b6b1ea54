import { type RefObject, useRef, useState } from "react";
import * as z from "zod/mini";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { useShieldedDrag } from "./use-shielded-drag.ts";

type ResizablePanelsOptions = {
  /** Holds both panels. */
  containerRef: RefObject<HTMLElement | null>;
  defaultLeftWidth?: number;
  minLeftWidth?: number;
  maxLeftWidth?: number;
  /** The width is remembered in the browser under this key. */
  storageKey?: string;
};

/**
 * Lets the user drag the border between two panels. Widths are percentages of the container's; "left"
 * is the panel where a line of text begins.
 */
export function useResizablePanels({
  containerRef,
  defaultLeftWidth = 50,
  minLeftWidth = 30,
  maxLeftWidth = 80,
  storageKey = "desktop-layout-panel-width",
}: ResizablePanelsOptions) {
  const clamp = (width: number) => Math.max(minLeftWidth, Math.min(maxLeftWidth, width));
  const [leftWidth, setLeftWidth] = useState(() =>
    clamp(readStored("localStorage", storageKey, z.number()) ?? defaultLeftWidth),
  );
  // The last move may not have been rendered yet when the button is released.
  const latestWidthRef = useRef(leftWidth);

  const remember = () =>
    writeBrowserStorage("localStorage", storageKey, JSON.stringify(latestWidthRef.current));
  function change(width: number) {
    latestWidthRef.current = clamp(width);
    setLeftWidth(latestWidthRef.current);
  }

  const { isDragging, handleMouseDown } = useShieldedDrag({
    onMove({ clientX }) {
      const container = containerRef.current;
      if (!container) return;
      const box = container.getBoundingClientRect();
      const isMirrored = getComputedStyle(container).direction === "rtl";
      change(((isMirrored ? box.right - clientX : clientX - box.left) / box.width) * 100);
    },
    onEnd: remember,
  });

  /** For the keyboard. */
  function resize(width: number) {
    change(width);
    remember();
  }

  return {
    leftWidth,
    rightWidth: 100 - leftWidth,
    minLeftWidth,
    maxLeftWidth,
    isDragging,
    handleMouseDown,
    resize,
  };
}
