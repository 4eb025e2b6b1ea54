import { join } from "node:path";
import type { WindowShell } from "../window-shell.ts";

/** Shows a text with one button in a window of its own; settles when that has gone. */
export function showMessage(shell: WindowShell, title: string, text: string): Promise<void> {
  return new Promise((resolve) => {
    const window = shell.createWindow({
      width: 460,
      height: 260,
      resizable: false,
      background: "#0b0e14",
      icon: "",
    });
    window.onClosed(resolve);
    window.onLoaded(() => {
      const answered = window.callPage("showMessage", title, text);
      void answered.catch(() => {}).then(() => window.destroy());
    });
    window.load({ file: join(import.meta.dirname, "message-box.html") });
  });
}
