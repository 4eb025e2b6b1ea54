import { decideOpening } from "./lib/window-url-policy.ts";
import type { ShellWindow, WindowShell } from "./shell/window-shell.ts";
import { windowLook } from "./window-look.ts";

/** Opens the web UI. The window shows itself once it has painted. */
export function createMainWindow(
  shell: WindowShell,
  address: string,
  { beforeShow, onClosed }: { beforeShow: () => void; onClosed: () => void },
): ShellWindow {
  const window = shell.createWindow({
    ...windowLook,
    width: 1440,
    height: 900,
    minWidth: 800,
    minHeight: 600,
    floatingButtons: true,
    bridge: { page: "main", origin: address },
    openPolicy: decideOpening,
  });
  window.onFullScreen((isFullScreen) => window.push("shell:full-screen", isFullScreen));
  window.onFirstPaint(() => {
    // A failure of the stack may have destroyed it meanwhile, in favour of the splash.
    if (window.isDestroyed()) return;
    beforeShow();
    window.show();
    window.maximize();
  });
  window.onClosed(onClosed);
  window.load({ address });
  return window;
}
