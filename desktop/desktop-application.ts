import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { openSecretStore } from "../scripts/drav/credentials/secret-store.ts";
import {
  createDravTunnelBridge,
  type DravTunnelBridge,
} from "../scripts/drav/drav-tunnel-bridge.ts";
import { resolveSecretKey } from "../scripts/stack/persisted-keys.ts";
import { injectBundledScriptRuntime, injectBundledUv } from "./bundled-runtimes.ts";
import { formatStartupFailureSummary } from "./lib/startup-failure-summary.ts";
import { createMainWindow } from "./main-window.ts";
import type { Sender, ShellWindow, WindowShell } from "./shell/window-shell.ts";
import { createSplash } from "./splash/splash.ts";
import { startStack, type Launcher } from "./start-stack.ts";
import { waitForAgentServer, waitForUrl } from "./wait-for-stack.ts";
import { windowLook } from "./window-look.ts";

/** Equals the id that the installer puts on its shortcuts, which groups them with our windows. */
const APPLICATION_ID = "com.velquin.agent-tavrel";
/** The launcher gives its services 3 s to stop. */
const CLEANUP_MS = 6000;

function uvxAvailable(): boolean {
  const program = process.platform === "win32" ? "uvx.exe" : "uvx";
  return spawnSync(program, ["--version"], { windowsHide: true }).status === 0;
}

function createDravBridge(shell: WindowShell): Pick<DravTunnelBridge, "registerIpc" | "dispose"> {
  const { userDataPath } = shell;
  return createDravTunnelBridge({
    userDataPath,
    stringEncryption: shell.encryption,
    // For shells and systems without a key store, where sign-ins would else end with the process.
    secrets: openSecretStore({ directory: userDataPath, secretKey: resolveSecretKey() }),
    openExternal: (address) => shell.openExternal(address),
  });
}

/**
 * Loading the launcher has registered its handler for the end of the process. It is called rather
 * than signalled: on Windows a signal would end this process before the handler could run.
 */
function stopStack(): boolean {
  return process.emit("SIGTERM", "SIGTERM");
}

const realSurroundings = {
  uvxAvailable,
  createDravBridge,
  loadLauncher: (): Promise<Launcher> => import("../scripts/dev-with-automation.ts"),
  /** False when there is nothing to stop. */
  stopStack,
};

/**
 * The desktop application on whichever window shell: a splash while the local stack starts, then the
 * web UI, and on quit the stop of every service.
 */
export async function runDesktopApplication(
  shell: WindowShell,
  surroundings: typeof realSurroundings = realSurroundings,
): Promise<void> {
  const splash = createSplash(shell);
  let bridge: ReturnType<typeof createDravBridge> | undefined;
  let mainWindow: ShellWindow | null = null;
  /** Where the web UI is, once the stack is up. */
  let address: string | null = null;
  let hasFailed = false;
  let isCleaningUp = false;

  const openMainWindow = (at: string) => {
    mainWindow = createMainWindow(shell, at, {
      beforeShow: splash.close,
      onClosed: () => (mainWindow = null),
    });
  };
  const isMainPage = ({ window, isTopPage, origin }: Sender) =>
    isTopPage && window !== null && window === mainWindow && origin === address;

  const createBridge = () => {
    bridge = surroundings.createDravBridge(shell);
    bridge.registerIpc({
      handle: (channel, answer) =>
        shell.handle(channel, (sender, ...args) => {
          // Any other page that got hold of the channel would command the user's sandboxes.
          if (!isMainPage(sender)) throw new Error("Only the main window can use managed agents.");
          return answer(sender, ...args);
        }),
    });
  };

  const failStartup = (error: unknown) => {
    if (hasFailed || isCleaningUp) return;
    hasFailed = true;
    const summary = formatStartupFailureSummary(error);
    console.error("[desktop] Startup failed:", error);
    splash.appendBootLog("desktop", summary, "error");
    if (mainWindow) {
      // In this order, since the application quits with its last window.
      if (!splash.isOpen()) splash.createLoadingWindow();
      mainWindow.destroy();
    }
    if (!splash.showStartupFailure(summary)) void showFailureAndQuit(summary);
  };
  const showFailureAndQuit = async (summary: string) => {
    const errors = splash.recentServiceErrors;
    const text = errors.length > 0 ? [summary, "", "Recent service errors:", ...errors] : [summary];
    await shell.showErrorBox("Velquin Agent Tavrel failed to start", text.join("\n"));
    shell.quit();
  };

  const prepare = async (): Promise<boolean> => {
    shell.forceDarkAppearance();
    if (shell.platform === "darwin" && existsSync(windowLook.icon)) {
      shell.setDockIcon(windowLook.icon);
    }
    if (shell.isPackaged) {
      injectBundledUv(shell.resourcesPath);
      injectBundledScriptRuntime(shell.resourcesPath);
    }
    createBridge();
    if (surroundings.uvxAvailable()) return true;
    await shell.showErrorBox(
      "Missing prerequisite: uv",
      shell.isPackaged
        ? "The bundled uv binary could not be found. Please reinstall Velquin Agent Tavrel."
        : "uv (uvx) is not installed.\n\nInstall it from https://docs.astral.sh/uv/ then restart.",
    );
    shell.quit();
    return false;
  };

  const start = async () => {
    splash.createLoadingWindow();
    splash.setBootPhase("Starting backend services…");
    const at = await startStack(await surroundings.loadLauncher(), {
      onServiceLog: splash.handleServiceLog,
      onStackFailure: failStartup,
    });
    splash.setBootPhase("Waiting for proxy…");
    await waitForUrl(at, 120_000, 600);
    splash.setBootPhase("Connecting to agent server…");
    await waitForAgentServer(`${at}/server_info`, 60_000, 1000);
    if (hasFailed || isCleaningUp) return;
    splash.setBootPhase("Ready.");
    address = at;
    openMainWindow(at);
  };

  if (shell.platform === "win32") shell.setAppUserModelId(APPLICATION_ID);
  shell.onAllWindowsClosed(() => {
    // A second request would end the process before the services have stopped.
    if (!isCleaningUp) shell.quit();
  });
  shell.onActivate(() => {
    if (address !== null && !isCleaningUp && shell.openWindows() === 0) openMainWindow(address);
  });
  shell.onBeforeQuit((event) => {
    if (isCleaningUp) return;
    isCleaningUp = true;
    event.hold();
    bridge?.dispose().catch((error: unknown) => {
      console.warn("[desktop] Failed to close Drav connections:", error);
    });
    console.log("[desktop] Stopping backend services…");
    if (!surroundings.stopStack()) shell.exit(0);
    setTimeout(() => {
      console.warn("[desktop] Cleanup timed out — forcing exit");
      shell.exit(0);
    }, CLEANUP_MS).unref();
  });

  await shell.whenReady();
  try {
    if (await prepare()) await start();
  } catch (error) {
    failStartup(error);
  }
}
