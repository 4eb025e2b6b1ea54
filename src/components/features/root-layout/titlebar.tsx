import { useSyncExternalStore } from "react";
import {
  isDesktopShellFullScreen,
  isMacDesktopShell,
  subscribeToDesktopShellFullScreen,
} from "#/utils/browser/desktop-shell.ts";

/** Whether the window's own buttons lie over the page. */
export function useTitlebarInset(): boolean {
  const isFullScreen = useSyncExternalStore(
    subscribeToDesktopShellFullScreen,
    isDesktopShellFullScreen,
    () => false,
  );
  return isMacDesktopShell() && !isFullScreen;
}

/** The strip beside those buttons, by which the user moves the window. */
export function TitlebarDragRegion() {
  if (!useTitlebarInset()) return null;
  return (
    <div
      data-testid="titlebar-drag-region"
      aria-hidden
      className="app-region-drag fixed inset-x-0 top-0 z-50 h-7"
    />
  );
}
