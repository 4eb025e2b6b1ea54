/*
 * Implements the window shell on a Chromium that runs as a process of its own. whenReady must
 * finish before createWindow, which needs the browser started there. A window is returned at once
 * and its page attaches later; what the page then asks for goes through takeRequests. Windows and
 * popups share one set, which reports when it becomes empty, and one opening policy. quit lets
 * listeners hold it back, while exit does not ask.
 */
import { EventEmitter } from "node:events";
import { mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { findChromium } from "../../../scripts/find-chromium.ts";
import { messageOf } from "../../../scripts/stack/errors.ts";
import type { OpenDecision, WindowOptions, WindowShell } from "../window-shell.ts";
import { startBrowserProcess } from "./browser-process.ts";
import { controlBrowser, type Browser, type Page } from "./browser.ts";
import { createChromiumWindow, type ChromiumWindow } from "./chromium-window.ts";
import { openExternal } from "./open-external.ts";
import { takePage, type PageSender } from "./page.ts";
import { showMessage } from "./show-message.ts";

type OpenPolicy = NonNullable<WindowOptions["openPolicy"]>;

/** Beside the folder of Electron, which would empty what it cannot decrypt. */
function findUserDataPath(): string {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  const parents: Partial<Record<NodeJS.Platform, string>> = {
    darwin: join(homedir(), "Library", "Application Support"),
    win32: APPDATA ?? join(homedir(), "AppData", "Roaming"),
  };
  // An empty XDG_CONFIG_HOME counts as unset, hence the || inside, while ?? passes on only
  // platforms without an entry above.
  const parent = parents[process.platform] ?? (XDG_CONFIG_HOME || join(homedir(), ".config"));
  return join(parent, "Velquin Agent Tavrel (Chromium)");
}

/**
 * What a window shows until its page is there. The number tells the windows apart; by what stands
 * before it the browser remembers where a window of this kind was.
 */
function placeholder({ background, width }: WindowOptions, number: number): string {
  const page = `<title>Velquin Agent Tavrel</title><body style="background:${background}" data-width="${width}">`;
  // Encoding keeps a # in the background colour from starting the fragment early. The number also
  // makes the address unique, which openWindow needs to match an attached page with its caller.
  return `data:text/html,${encodeURIComponent(page)}#${number}`;
}

function leaveTo(address: string, decision: OpenDecision): void {
  if (decision !== "outside") return;
  openExternal(address).catch((error: unknown) => console.warn("[desktop]", messageOf(error)));
}

/** The window shell of a plain process: the Chromium of this machine shows its windows. */
export function openChromiumShell(): WindowShell {
  const program = findChromium();
  if (!program) {
    throw new Error(
      "Velquin Agent Tavrel needs Chromium, Google Chrome or Microsoft Edge to show its windows. Install one of them, or name its program in VQ_TAVREL_CHROMIUM.",
    );
  }
  const userDataPath = findUserDataPath();
  const events = new EventEmitter();
  // Keyed by channel; a later handle for the same channel replaces the earlier answer.
  const answers = new Map<string, Parameters<WindowShell["handle"]>[1]>();
  const openWindows = new Set<object>();
  let browser: Browser | null = null;
  /** Holds for whatever the pages open, too. */
  let decide: OpenPolicy = () => "refuse";
  let lastWindow: ChromiumWindow | null = null;
  let windowCount = 0;

  const forget = (window: object) => {
    openWindows.delete(window);
    if (openWindows.size === 0) events.emit("allWindowsClosed");
  };

  // Builds the request handler for one page. "window:painted" splits into scope "window" and event
  // "painted" and goes to the window's report; a popup has no window, so such events are dropped.
  // Other channels go to the answer registered with handle, and one without an answer throws.
  const takeRequests =
    (window: ChromiumWindow | null) =>
    async (sender: PageSender, channel: string, args: unknown[]) => {
      // Tested before the split, because this channel has the scope "window" too and would
      // otherwise end in report. The page learns only whether it may open the address itself.
      if (channel === "window:open") {
        const address = String(args[0]);
        const decision = decide(address);
        leaveTo(address, decision);
        return decision === "inside";
      }
      const [scope, event = ""] = channel.split(":");
      if (scope === "window") return window?.report(event, args[0]);
      const answer = answers.get(channel);
      if (!answer) throw new Error(`Nothing answers "${channel}".`);
      return answer({ ...sender, window }, ...args);
    };

  // The page is counted, and its closing watched, before takePage is awaited, so a popup that goes
  // away meanwhile is still forgotten.
  const takePopup = async (page: Page) => {
    const close = () => page.session.tell("Page.close");
    openWindows.add(page);
    void page.closed.then(() => forget(page));
    // Not every address is asked for beforehand: files and the browser's own pages simply appear.
    page.session.on("Page.frameNavigated", ({ frame }) => {
      // A frame with a parent is embedded in the page; only the top frame decides whether the
      // popup stays.
      if (!frame.parentId && decide(frame.url) !== "inside") close();
    });
    await takePage(page, {
      decide,
      onRequest: takeRequests(null),
      onLeave(address, decision) {
        leaveTo(address, decision);
        close();
      },
    });
    if (page.address && decide(page.address) !== "inside") close();
  };

  // Closing the browser waits at most two seconds for its pages and two more for its exit, so the
  // process ends even when the browser hangs.
  const exit = async (code: number) => {
    await browser?.close();
    process.exit(code);
  };

  const shell: WindowShell = {
    platform: process.platform as WindowShell["platform"],
    isPackaged: false,
    resourcesPath: "",
    userDataPath,
    async whenReady() {
      mkdirSync(userDataPath, { recursive: true });
      browser = await controlBrowser(
        await startBrowserProcess(program, join(userDataPath, "Browser")),
      );
      // A popup that is closed before it was ready has nothing to tell.
      browser.onPopup((page) => void takePopup(page).catch(() => {}));
    },
    setAppUserModelId() {},
    // The browser is started dark.
    forceDarkAppearance() {},
    setDockIcon() {},
    showErrorBox: (title, text) => showMessage(shell, title, text),
    openExternal,
    // JSON.stringify makes the text a string literal, so quotes and line breaks in it cannot end
    // the expression.
    async writeClipboard(text) {
      // Only a page can write to it.
      await lastWindow?.evaluate(`navigator.clipboard.writeText(${JSON.stringify(text)})`);
    },
    encryption: null,
    quit() {
      let isHeld = false;
      // Listeners run synchronously inside emit, so hold counts only when called before the
      // listener returns; after an await it comes too late.
      events.emit("beforeQuit", { hold: () => (isHeld = true) });
      if (!isHeld) void exit(0);
    },
    exit: (code) => void exit(code),
    onBeforeQuit: (run) => void events.on("beforeQuit", run),
    onAllWindowsClosed: (run) => void events.on("allWindowsClosed", run),
    onActivate() {},
    openWindows: () => openWindows.size,
    createWindow(options) {
      if (!browser) throw new Error("The browser has not started yet.");
      const { bridge, openPolicy } = options;
      // Replaces the policy for link requests of all windows and for popups; a window without a
      // policy leaves the previous one in force.
      if (openPolicy) decide = openPolicy;
      // The callback uses window, which is declared further down. That works because a promise
      // callback runs only after this function has returned.
      const opened = browser.openWindow(placeholder(options, ++windowCount)).then(async (page) => {
        void page.closed.then(window.leave);
        const onRequest = takeRequests(window);
        await takePage(page, { bridge, decide: openPolicy, onRequest, onLeave: leaveTo });
        return page;
      });
      // The caller already holds the window when this fails, so the failure is logged here.
      opened.catch((error: unknown) =>
        console.error("[desktop] A window could not be opened:", messageOf(error)),
      );
      const window = createChromiumWindow(options, opened);
      openWindows.add(window);
      window.onClosed(() => forget(window));
      lastWindow = window;
      return window;
    },
    handle: (channel, answer) => void answers.set(channel, answer),
  };
  return shell;
}
