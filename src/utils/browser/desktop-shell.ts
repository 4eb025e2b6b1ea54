/** The window's side of the page, there in the desktop window only. */
type DesktopShell = {
  platform: string;
  isFullScreen?: () => boolean;
  /** Returns the function that ends it. */
  onFullScreenChange?: (listener: (isFullScreen: boolean) => void) => () => void;
};

declare global {
  var desktopShell: DesktopShell | undefined;
}

export function getDesktopShell(): DesktopShell | undefined {
  return globalThis.desktopShell;
}

export function isDesktopShell(): boolean {
  return getDesktopShell() !== undefined;
}

export function isMacDesktopShell(): boolean {
  return getDesktopShell()?.platform === "darwin";
}

export function isDesktopShellFullScreen(): boolean {
  return getDesktopShell()?.isFullScreen?.() ?? false;
}

export function subscribeToDesktopShellFullScreen(
  listener: (isFullScreen: boolean) => void,
): () => void {
  return getDesktopShell()?.onFullScreenChange?.(listener) ?? (() => {});
}
