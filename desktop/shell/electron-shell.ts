/*
 * Puts the window shell's interface on top of Electron: one object gives the application its
 * system services, makes its windows and answers the requests of their pages. A new window is
 * bound to its open policy before it can load anything, then entered in a map under its web
 * contents. A request that arrives through ipcMain is traced back through that map, so the
 * answering code sees the same window object that createWindow returned. Window calls that act on
 * the screen or the page are skipped once the window is destroyed, because Electron throws on a
 * destroyed window.
 */
import { join } from "node:path";
import {
  app,
  BrowserWindow,
  clipboard,
  dialog,
  ipcMain,
  nativeTheme,
  safeStorage,
  shell,
  type IpcMainInvokeEvent,
  type WebContents,
} from "electron";
import { messageOf } from "../../scripts/stack/errors.ts";
import type { Sender, ShellWindow, WindowOptions, WindowShell } from "./window-shell.ts";

type OpenPolicy = NonNullable<WindowOptions["openPolicy"]>;

const isMac = process.platform === "darwin";
/**
 * Written by createWindow and read by identifySender. Popups that a page opens are not entered, so
 * a request from one carries a null window.
 */
const windows = new WeakMap<WebContents, ShellWindow>();

/**
 * Electron gives a null frame when the sending frame has gone or navigated before the request is
 * handled. Such a sender counts as not being the top page.
 */
function identifySender({ sender, senderFrame }: IpcMainInvokeEvent): Sender {
  return {
    window: windows.get(sender) ?? null,
    isTopPage: senderFrame !== null && senderFrame.parent === null,
    origin: senderFrame?.origin ?? "",
  };
}

/** Holds a window and all that it opens to the policy. */
function enforcePolicy(window: BrowserWindow, openPolicy: OpenPolicy, isPopup = false): void {
  const { webContents } = window;
  // Asking has a side effect: an "outside" address goes to the system's browser at once. It must
  // therefore run once for each attempt, and only for addresses that would really be shown. A
  // "refuse" just returns false.
  const decide = (address: string) => {
    const decision = openPolicy(address);
    if (decision === "outside") {
      shell.openExternal(address).catch((error: unknown) => {
        console.warn("[desktop]", messageOf(error));
      });
    }
    return decision === "inside";
  };
  // The frame test comes first on purpose: asking the policy about a frame inside the page could
  // open the system's browser for it.
  const hold = (event: { url: string; isMainFrame: boolean; preventDefault(): void }) => {
    if (!event.isMainFrame || decide(event.url)) return;
    event.preventDefault();
    // A popup held back from its address would stay behind with nothing to show, while a window
    // made by createWindow keeps the page it has.
    if (isPopup) window.close();
  };
  webContents.on("will-navigate", hold);
  // An allowed address may answer with a redirect to another one, which will-navigate has not
  // seen.
  webContents.on("will-redirect", hold);
  webContents.setWindowOpenHandler(({ url }) => {
    if (!decide(url)) return { action: "deny" };
    // Only a blank popup gets a size from here; for any other address the spread below adds
    // nothing.
    const size = url === "about:blank" ? { width: 800, height: 700 } : {};
    // Without arguments the preload script offers nothing.
    const webPreferences = { additionalArguments: [] };
    return { action: "allow", overrideBrowserWindowOptions: { ...size, webPreferences } };
  });
  // Calls itself for each popup, so a popup opened by a popup is held to the same policy.
  webContents.on("did-create-window", (popup) => enforcePolicy(popup, openPolicy, true));
}

/**
 * Without an openPolicy the page can neither leave nor open windows, yet `load` still works:
 * Electron sends no will-navigate for loads that the main process starts itself.
 */
function createWindow({
  width,
  height,
  minWidth = 0,
  minHeight = 0,
  frame = true,
  resizable = true,
  centered = false,
  floatingButtons = false,
  background,
  icon,
  bridge,
  openPolicy = () => "refuse",
}: WindowOptions): ShellWindow {
  const window = new BrowserWindow({
    width,
    height,
    minWidth,
    minHeight,
    frame,
    resizable,
    center: centered,
    titleBarStyle: floatingButtons && isMac ? "hidden" : "default",
    backgroundColor: background,
    icon,
    show: false,
    webPreferences: {
      preload: join(import.meta.dirname, "page-bridge.cjs"),
      additionalArguments: bridge
        ? [`--bridge-page=${bridge.page}`, `--bridge-origin=${bridge.origin}`]
        : [],
      nodeIntegration: false,
      contextIsolation: true,
      sandbox: true,
    },
  });
  const { webContents } = window;
  enforcePolicy(window, openPolicy);
  const whileOpen = (run: () => void) => {
    if (!window.isDestroyed()) run();
  };
  const shellWindow: ShellWindow = {
    load: (target) =>
      whileOpen(() => {
        const loading =
          "file" in target ? window.loadFile(target.file) : window.loadURL(target.address);
        // The window shows what went wrong, or was closed meanwhile.
        loading.catch(() => {});
      }),
    onLoaded: (run) => void webContents.on("did-finish-load", run),
    onFirstPaint: (run) => void window.once("ready-to-show", run),
    onClosed: (run) => void window.once("closed", run),
    onFullScreen(run) {
      window.on("enter-full-screen", () => run(true));
      window.on("leave-full-screen", () => run(false));
    },
    show: () => whileOpen(() => window.show()),
    maximize: () => whileOpen(() => window.maximize()),
    destroy: () => whileOpen(() => window.destroy()),
    isDestroyed: () => window.isDestroyed(),
    // Zero stands for a window that is gone, since whileOpen returns no value to pass on.
    height: () => (window.isDestroyed() ? 0 : window.getBounds().height),
    setHeight: (newHeight) =>
      whileOpen(() => {
        // Some platforms ignore a new size for a window that cannot be resized.
        window.setResizable(true);
        // Position and width come from the current bounds, so only the height changes; the second
        // argument asks for an animation, which macOS alone performs.
        window.setBounds({ ...window.getBounds(), height: newHeight }, true);
        // Goes back to the option given at creation, so a window made with a fixed size stays
        // fixed for the user.
        window.setResizable(resizable);
      }),
    push: (channel, ...args) => whileOpen(() => webContents.send(channel, ...args)),
    async callPage(name, ...args) {
      if (window.isDestroyed()) return;
      // Arguments become JSON literals in the script, so quotes and line breaks in a text cannot
      // end it early: callPage("f", "a", 2) runs f("a", 2). The name goes in as code.
      const values = args.map((value) => JSON.stringify(value)).join(", ");
      await webContents.executeJavaScript(`${name}(${values})`);
    },
  };
  windows.set(webContents, shellWindow);
  return shellWindow;
}

/** Linux without a key store "encrypts" with a password that everybody knows. */
function canEncrypt(): boolean {
  // The platform test must come before the last one, as Electron has getSelectedStorageBackend on
  // Linux only.
  return (
    safeStorage.isEncryptionAvailable() &&
    (process.platform !== "linux" || safeStorage.getSelectedStorageBackend() !== "basic_text")
  );
}

/** The window shell of a process that runs inside Electron. */
export function openElectronShell(): WindowShell {
  // The preload script asks with sendSync, which blocks the page until returnValue is set; that
  // needs `on` rather than `handle`.
  ipcMain.on("shell:is-full-screen", (event) => {
    event.returnValue = BrowserWindow.fromWebContents(event.sender)?.isFullScreen() ?? false;
  });
  return {
    platform: process.platform as WindowShell["platform"],
    isPackaged: app.isPackaged,
    resourcesPath: process.resourcesPath,
    userDataPath: app.getPath("userData"),
    whenReady: () => app.whenReady(),
    setAppUserModelId: (id) => app.setAppUserModelId(id),
    forceDarkAppearance() {
      nativeTheme.themeSource = "dark";
    },
    // Electron has `app.dock` on macOS only; elsewhere the call does nothing.
    setDockIcon: (file) => app.dock?.setIcon(file),
    // Once the app is ready, Electron's call blocks until the box is closed, so the promise
    // settles after that.
    showErrorBox: async (title, text) => dialog.showErrorBox(title, text),
    openExternal: (address) => shell.openExternal(address),
    writeClipboard: async (text) => clipboard.writeText(text),
    encryption: {
      isAvailable: canEncrypt,
      encrypt: (text) => safeStorage.encryptString(text),
      decrypt: (bytes) => safeStorage.decryptString(Buffer.from(bytes)),
    },
    quit: () => app.quit(),
    exit: (code) => app.exit(code),
    // `hold` works only while `run` is still on the stack: Electron looks at the event as soon as
    // its listeners return, so a call after an await comes too late.
    onBeforeQuit: (run) =>
      void app.on("before-quit", (event) => run({ hold: () => event.preventDefault() })),
    // Having a listener here also turns off Electron's default, which is to quit when the last
    // window closes.
    onAllWindowsClosed: (run) => void app.on("window-all-closed", run),
    onActivate: (run) => void app.on("activate", () => run()),
    openWindows: () => BrowserWindow.getAllWindows().length,
    createWindow,
    // Electron takes one handler per channel and throws on a second.
    handle: (channel, answer) =>
      ipcMain.handle(channel, (event, ...args: unknown[]) =>
        answer(identifySender(event), ...args),
      ),
  };
}
