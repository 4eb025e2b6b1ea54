/*
 * Starts the desktop application: it picks a window shell by the runtime it finds itself in,
 * prepares a checkout when that shell is not packaged, then hands the shell over. Failures before
 * and after the handover end the process with code 1.
 */
import { buildPageWhenStale } from "../scripts/build-page.ts";
import { preferCheckoutPrograms } from "../scripts/prefer-checkout-programs.ts";
import { messageOf } from "../scripts/stack/errors.ts";
import { runDesktopApplication } from "./desktop-application.ts";
import type { WindowShell } from "./shell/window-shell.ts";

/**
 * Imports on demand, so that only the chosen shell's module is loaded from here.
 */
async function openWindowShell(): Promise<WindowShell> {
  if (process.versions.electron) {
    return (await import("./shell/electron-shell.ts")).openElectronShell();
  }
  return (await import("./shell/chromium/chromium-shell.ts")).openChromiumShell();
}

function fail(error: unknown): never {
  console.error(messageOf(error));
  process.exit(1);
}

try {
  const shell = await openWindowShell();
  if (!shell.isPackaged) {
    preferCheckoutPrograms();
    await buildPageWhenStale();
  }
  // Not awaited: Electron is ready only once this module has loaded.
  runDesktopApplication(shell).catch(fail);
} catch (error) {
  fail(error);
}
