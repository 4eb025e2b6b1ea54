import { join } from "node:path";
import { parseAgentServerLogLine } from "../../scripts/stack/parse-agent-server-log-line.ts";
import type { Sender, ShellWindow, WindowShell } from "../shell/window-shell.ts";
import { windowLook } from "../window-look.ts";
import { sanitizeLogLine } from "./sanitize-log-line.ts";

type BootLogLevel = "stdout" | "stderr" | "info" | "warn" | "error";
type BootLogEntry = { name: string; line: string; level: BootLogLevel };

const LOADING_WIN_WIDTH = 460;
const LOADING_WIN_HEIGHT = 360;
const LOADING_WIN_EXPANDED_HEIGHT = 560;
const BOOT_LOG_MAX_LINES = 2000;
const BOOT_LOG_FLUSH_MS = 200;
const HEADLINE_LENGTH = 120;
const RECENT_ERRORS = 5;
/** These two tell what a first start is waiting for. */
const HEADLINE_SERVICES = ["agent-server", "automation"];

function keepLast(list: unknown[], count: number): void {
  if (list.length > count) list.splice(0, list.length - count);
}

/**
 * The small window that shows how the start goes, and what went wrong when it fails. The log lives
 * here and outlasts the window: each new splash page gets all of it.
 */
export function createSplash(shell: WindowShell) {
  const bootLog: BootLogEntry[] = [];
  const recentServiceErrors: string[] = [];
  let pending: BootLogEntry[] = [];
  let flushTimer: NodeJS.Timeout | undefined;
  let fatalSummary: string | null = null;
  let splash: ShellWindow | null = null;
  let isPageReady = false;

  const getOpenWindow = () => (splash?.isDestroyed() === false ? splash : null);
  const getReadyWindow = () => (isPageReady ? getOpenWindow() : null);
  const isOwnPage = (sender: Sender) =>
    sender.isTopPage && sender.window !== null && sender.window === getOpenWindow();

  function createLoadingWindow(): void {
    isPageReady = false;
    const window = shell.createWindow({
      ...windowLook,
      width: LOADING_WIN_WIDTH,
      height: LOADING_WIN_HEIGHT,
      resizable: false,
      frame: false,
      centered: true,
      bridge: { page: "splash", origin: "file://" },
    });
    splash = window;
    window.onLoaded(() => {
      if (window !== getOpenWindow()) return;
      // The whole log goes out, which holds what is still pending.
      stopCollecting();
      if (bootLog.length > 0) window.push("boot:logs", [...bootLog]);
      isPageReady = true;
      if (fatalSummary !== null) window.push("boot:fatal", fatalSummary);
    });
    window.onFirstPaint(() => window.show());
    window.load({ file: join(import.meta.dirname, "splash.html") });
  }

  /** Ends the current batch and returns it. */
  function stopCollecting(): BootLogEntry[] {
    clearTimeout(flushTimer);
    flushTimer = undefined;
    const batch = pending;
    pending = [];
    return batch;
  }

  function flushBootLog(): void {
    const batch = stopCollecting();
    if (batch.length > 0) getReadyWindow()?.push("boot:logs", batch);
  }

  function appendBootLog(name: string, line: string, level: BootLogLevel): void {
    const entry = { name, line, level };
    bootLog.push(entry);
    keepLast(bootLog, BOOT_LOG_MAX_LINES);
    pending.push(entry);
    flushTimer ??= setTimeout(flushBootLog, BOOT_LOG_FLUSH_MS);
  }

  function setLoadingWindowExpanded(isExpanded: boolean): void {
    const window = getOpenWindow();
    const height = isExpanded ? LOADING_WIN_EXPANDED_HEIGHT : LOADING_WIN_HEIGHT;
    if (window && window.height() !== height) window.setHeight(height);
  }

  function setLoadingStatus(status: string): void {
    // Services go on talking after a failure; the reason must stay readable.
    if (fatalSummary !== null) return;
    const headline = status.replace(/\s+/g, " ").trim().slice(0, HEADLINE_LENGTH);
    if (!headline) return;
    // Cosmetic: a page that has not loaded yet must not stop the start.
    getOpenWindow()
      ?.callPage("__setLoadingStatus", headline)
      .catch(() => {});
  }

  function setBootPhase(message: string): void {
    appendBootLog("desktop", message, "info");
    setLoadingStatus(message);
  }

  /** Turns the splash into the failure screen; false when there is none. */
  function showStartupFailure(summary: string): boolean {
    if (!getOpenWindow()) return false;
    fatalSummary = summary;
    setLoadingWindowExpanded(true);
    flushBootLog();
    getReadyWindow()?.push("boot:fatal", summary);
    return true;
  }

  /** Takes every line of every service. */
  function handleServiceLog(name: string, line: string, level: BootLogLevel): void {
    // The agent server writes JSON records, which nobody wants to read.
    const cleaned = sanitizeLogLine(parseAgentServerLogLine(line)?.text ?? line);
    if (!cleaned) return;
    appendBootLog(name, cleaned, level);
    if (level === "error") {
      console.error(`[desktop] [${name}] ${cleaned}`);
      recentServiceErrors.push(`${name}: ${cleaned}`);
      keepLast(recentServiceErrors, RECENT_ERRORS);
    }
    if (level === "error" || HEADLINE_SERVICES.includes(name)) {
      setLoadingStatus(`${name}: ${cleaned}`);
    }
  }

  shell.handle("boot:expand", (sender, isExpanded) => {
    if (isOwnPage(sender)) setLoadingWindowExpanded(Boolean(isExpanded));
  });
  shell.handle("boot:copy", async (sender) => {
    if (!isOwnPage(sender)) return 0;
    const lines = bootLog.map(({ name, line }) => `[${name}] ${line}`);
    await shell.writeClipboard(lines.join("\n"));
    return lines.length;
  });
  shell.handle("boot:quit", (sender) => {
    if (isOwnPage(sender)) shell.quit();
  });

  return {
    createLoadingWindow,
    isOpen: () => getOpenWindow() !== null,
    close: () => splash?.destroy(),
    appendBootLog,
    setBootPhase,
    handleServiceLog,
    showStartupFailure,
    recentServiceErrors: recentServiceErrors as readonly string[],
  };
}
