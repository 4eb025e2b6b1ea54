import { type MouseEvent as ReactMouseEvent, type RefObject, useRef, useState } from "react";
import * as z from "zod/mini";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { useShieldedDrag } from "./use-shielded-drag.ts";

type ResizableWidthOptions = {
  containerRef: RefObject<HTMLElement | null>;
  defaultWidth: number;
  minWidth: number;
  maxWidth: number;
  /** The width is remembered in the browser under this key. */
  storageKey: string;
  enabled?: boolean;
  /** The side of the window at which the panel stands. Its grip is on the other one. */
  edge?: "left" | "right";
};

/** Lets the user drag the width of a side panel. */
export function useResizableWidth({
  containerRef,
  defaultWidth,
  minWidth,
  maxWidth,
  storageKey,
  enabled = true,
  edge = "right",
}: ResizableWidthOptions) {
  const clamp = (width: number) => Math.max(minWidth, Math.min(maxWidth, width));
  const [drawerWidth, setDrawerWidth] = useState(() =>
    clamp(readStored("localStorage", storageKey, z.number()) ?? defaultWidth),
  );
  // The last move may not have been rendered yet when the button is released.
  const latestWidthRef = useRef(drawerWidth);

  const remember = () =>
    writeBrowserStorage("localStorage", storageKey, JSON.stringify(latestWidthRef.current));
  function change(width: number) {
    latestWidthRef.current = clamp(width);
    setDrawerWidth(latestWidthRef.current);
  }

  const drag = useShieldedDrag({
    onMove({ clientX }) {
      const box = containerRef.current?.getBoundingClientRect();
      if (box) change(edge === "left" ? clientX - box.left : box.right - clientX);
    },
    onEnd: remember,
  });

  function handleMouseDown(event: ReactMouseEvent) {
    if (enabled) drag.handleMouseDown(event);
  }

  /** For the keyboard. */
  function resize(width: number) {
    change(width);
    remember();
  }

  return { drawerWidth, isDragging: drag.isDragging, handleMouseDown, resize };
}
