/*
 * Stands in for a real window shell in tests: it opens nothing, writes each use down as a line of
 * text and lets the test fire the events. Application events and the events of each window run
 * through separate emitters, whose listeners run synchronously, so effects are there as soon as a
 * call returns. Nothing loads or paints by itself; a test has to fire that.
 */
import { EventEmitter } from "node:events";
import type { Sender, ShellWindow, WindowOptions, WindowShell } from "./window-shell.ts";

type Answer = Parameters<WindowShell["handle"]>[1];

/** A window that shows nothing: tests read what was asked of it and fire its events. */
export type RecordedWindow = ShellWindow & {
  options: WindowOptions;
  /** What the page got and was called for, in order. */
  received: unknown[][];
  fire(event: "loaded" | "painted" | "full-screen", detail?: unknown): void;
};

/** A window shell for tests. `calls` tells in which order the application used it. */
export function createRecordingShell(options: Partial<WindowShell> = {}) {
  const calls: string[] = [];
  const windows: RecordedWindow[] = [];
  const answers = new Map<string, Answer>();
  const events = new EventEmitter();
  // Takes the call's name first and its details later, and joins them with spaces: record("load
  // main")("file") adds "load main file".
  const record =
    (call: string) =>
    (...details: unknown[]) =>
      void calls.push([call, ...details].join(" "));

  const createWindow = (windowOptions: WindowOptions): RecordedWindow => {
    // Windows without a bridge all share the name "window" in `calls`.
    const name = windowOptions.bridge?.page ?? "window";
    const windowEvents = new EventEmitter();
    let isDestroyed = false;
    // A copy that setHeight changes, so `options` still tells the height first asked for.
    let { height } = windowOptions;
    const window: RecordedWindow = {
      options: windowOptions,
      received: [],
      fire: (event, detail) => void windowEvents.emit(event, detail),
      load: (target) => record(`load ${name}`)("address" in target ? target.address : "file"),
      onLoaded: (run) => void windowEvents.on("loaded", run),
      onFirstPaint: (run) => void windowEvents.once("painted", run),
      onClosed: (run) => void windowEvents.once("closed", run),
      onFullScreen: (run) => void windowEvents.on("full-screen", run),
      show: record(`show ${name}`),
      maximize: record(`maximize ${name}`),
      // A second call returns early, so "closed" fires once. The flag is set before the event, so
      // a listener already sees the window as destroyed.
      destroy() {
        if (isDestroyed) return;
        isDestroyed = true;
        record(`destroy ${name}`)();
        windowEvents.emit("closed");
        // Tested after the "closed" listeners have run: if one of them opens a new window,
        // "allWindowsClosed" does not fire.
        if (windows.every((other) => other.isDestroyed())) events.emit("allWindowsClosed");
      },
      isDestroyed: () => isDestroyed,
      height: () => height,
      setHeight: (newHeight) => (height = newHeight),
      // Shares one list with callPage, so a test can check the order of both. Unlike a real
      // window, it goes on recording after destroy.
      push: (...message) => void window.received.push(message),
      callPage: async (...call) => void window.received.push(call),
    };
    record(`open ${name}`)();
    windows.push(window);
    return window;
  };

  const shell: WindowShell = {
    platform: "linux",
    isPackaged: false,
    resourcesPath: "",
    userDataPath: "user-data",
    whenReady: async () => record("ready")(),
    setAppUserModelId: record("application id"),
    forceDarkAppearance: record("dark"),
    setDockIcon: record("dock icon"),
    showErrorBox: async (title, text) => record("error box")(`${title}: ${text}`),
    openExternal: async (address) => record("open outside")(address),
    writeClipboard: async (text) => record("copy")(text),
    encryption: null,
    quit() {
      let isHeld = false;
      // The listeners finish within this call, so a hold is known before the next line chooses
      // between "quit held" and "quit".
      events.emit("beforeQuit", { hold: () => (isHeld = true) });
      record(isHeld ? "quit held" : "quit")();
    },
    exit: record("exit"),
    onBeforeQuit: (run) => void events.on("beforeQuit", run),
    onAllWindowsClosed: (run) => void events.on("allWindowsClosed", run),
    onActivate: (run) => void events.on("activate", run),
    openWindows: () => windows.filter((window) => !window.isDestroyed()).length,
    createWindow,
    // A later answer replaces an earlier one on the same channel, and `request` gives undefined
    // for a channel without one.
    handle: (channel, answer) => void answers.set(channel, answer),
    ...options,
  };

  return {
    shell,
    calls,
    windows,
    channels: () => [...answers.keys()],
    activate: () => void events.emit("activate"),
    /** Sends a request as a page would. */
    request: async (sender: Partial<Sender>, channel: string, ...args: unknown[]) =>
      answers.get(channel)?.({ window: null, isTopPage: true, origin: "", ...sender }, ...args),
  };
}
