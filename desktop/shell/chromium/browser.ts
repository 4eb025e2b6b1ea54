import { once } from "node:events";
import { setTimeout as pause } from "node:timers/promises";
import type { Session } from "./browser-connection.ts";
import type { BrowserProcess } from "./browser-process.ts";

const CLOSE_MS = 2000;

/** A page in a window of its own. It waits for its first document until somebody lets it run. */
export type Page = {
  session: Session;
  targetId: string;
  /** Empty for a page that another one opens: its address is asked for next. */
  address: string;
  closed: Promise<void>;
};

export type Browser = {
  /** Opens an application window on an address that no other window starts with. */
  openWindow(address: string): Promise<Page>;
  /** Calls for pages that were opened by other pages, or by the user with a key of the browser. */
  onPopup(run: (page: Page) => void): void;
  close(): Promise<void>;
};

export async function controlBrowser(browserProcess: BrowserProcess): Promise<Browser> {
  const { session, openSession, closeSession, startAgain } = browserProcess;
  const awaited = new Map<string, (page: Page) => void>();
  const closings = new Map<string, () => void>();
  const openPages = new Set<Page>();
  let takePopup = (_page: Page) => {};

  session.on("Target.attachedToTarget", ({ sessionId, targetInfo }) => {
    const { targetId, url: address } = targetInfo;
    const closed = new Promise<void>((resolve) => closings.set(sessionId, resolve));
    const page = { session: openSession(sessionId), targetId, address, closed };
    openPages.add(page);
    void closed.then(() => openPages.delete(page));
    const take = awaited.get(address) ?? takePopup;
    awaited.delete(address);
    take(page);
  });
  session.on("Target.detachedFromTarget", ({ sessionId }) => {
    closeSession(sessionId);
    closings.get(sessionId)?.();
    closings.delete(sessionId);
  });
  browserProcess.process.once("exit", () => {
    for (const close of closings.values()) close();
  });
  await session.ask("Target.setAutoAttach", {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    filter: [{ type: "page" }],
  });

  return {
    openWindow: (address) =>
      new Promise((resolve, reject) => {
        awaited.set(address, resolve);
        startAgain(`--app=${address}`).on("error", reject);
      }),
    onPopup: (run) => (takePopup = run),
    async close() {
      const exit = once(browserProcess.process, "exit");
      // A browser that closes doesn't tell its pages, which may have something to put in order.
      for (const { targetId } of openPages) session.tell("Target.closeTarget", { targetId });
      const pagesClosed = Promise.all([...openPages].map(({ closed }) => closed));
      await Promise.race([pagesClosed, exit, pause(CLOSE_MS)]);
      session.tell("Browser.close");
      await Promise.race([exit, pause(CLOSE_MS)]);
    },
  };
}
