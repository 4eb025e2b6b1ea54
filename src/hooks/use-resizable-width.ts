import {
  type MouseEvent as ReactMouseEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import * as z from "zod/mini";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

/** Above everything that a panel shows, so that an embedded page can't swallow the drag. */
const PANEL_DRAG_SHIELD_Z_INDEX = 200;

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

/** Covers the page for the time of a drag. Returns the function that uncovers it. */
function raiseDragShield(): () => void {
  const shield = document.createElement("div");
  shield.dataset.panelDragShield = "";
  shield.ariaHidden = "true";
  shield.style.cssText = `position: fixed; inset: 0; z-index: ${PANEL_DRAG_SHIELD_Z_INDEX}; cursor: ew-resize`;
  document.body.append(shield);
  document.body.style.cursor = "ew-resize";
  document.body.style.userSelect = "none";
  return () => {
    shield.remove();
    document.body.style.cursor = "";
    document.body.style.userSelect = "";
  };
}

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
  const [isDragging, setIsDragging] = useState(false);
  // The last move may not have been rendered yet when the button is released.
  const latestWidthRef = useRef(drawerWidth);

  const followPointer = useEffectEvent((event: MouseEvent) => {
    const box = containerRef.current?.getBoundingClientRect();
    if (!box) return;
    const width = edge === "left" ? event.clientX - box.left : box.right - event.clientX;
    latestWidthRef.current = clamp(width);
    setDrawerWidth(latestWidthRef.current);
  });
  const remember = (width: number) =>
    writeBrowserStorage("localStorage", storageKey, JSON.stringify(width));
  const finishDrag = useEffectEvent(() => {
    remember(latestWidthRef.current);
    setIsDragging(false);
  });
  useEffect(() => {
    if (!isDragging) return;
    const lowerDragShield = raiseDragShield();
    const move = (event: MouseEvent) => followPointer(event);
    const finish = () => finishDrag();
    document.addEventListener("mousemove", move);
    document.addEventListener("mouseup", finish);
    return () => {
      document.removeEventListener("mousemove", move);
      document.removeEventListener("mouseup", finish);
      lowerDragShield();
    };
  }, [isDragging]);

  function handleMouseDown(event: ReactMouseEvent) {
    if (!enabled) return;
    event.preventDefault();
    setIsDragging(true);
  }

  /** For the keyboard. */
  function resize(width: number) {
    latestWidthRef.current = clamp(width);
    setDrawerWidth(latestWidthRef.current);
    remember(latestWidthRef.current);
  }

  return { drawerWidth, isDragging, handleMouseDown, resize };
}
