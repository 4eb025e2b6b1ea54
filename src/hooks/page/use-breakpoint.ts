import { useSyncExternalStore } from "react";

/** The widest window, in pixels, that gets the compact layout. */
export const COMPACT_LAYOUT_MAX_WIDTH = 1023;
/** The widest one where the rail lies at the top, as a bar. */
export const PHONE_LAYOUT_MAX_WIDTH = 767;

function subscribeToResize(listener: () => void): () => void {
  window.addEventListener("resize", listener);
  return () => window.removeEventListener("resize", listener);
}

/** Whether the window is at most that wide. Renders again only when the answer changes. */
export function useBreakpoint(maxWidth = 1024): boolean {
  return useSyncExternalStore(
    subscribeToResize,
    () => window.innerWidth <= maxWidth,
    () => false,
  );
}
