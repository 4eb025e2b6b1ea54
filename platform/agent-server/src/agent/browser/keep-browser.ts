import { rmSync } from "node:fs";
import type { Locator, Page } from "playwright-core";
import { type BrowserOptions, type RunningBrowser, startBrowser } from "./start-browser.ts";

const MAX_TABS = 10;
/** How long a page may take to react before it counts as still. */
const REACTION_MS = 300;
/** Whatever a page is busy with, after that long it counts as caught in a loop. */
const STUCK_MS = 3000;
/** Some pages go on loading for ever. */
const LOAD_MS = 5000;

export const NO_PAGE =
  "No page is open. Open one with browser_navigate. Pages of Agent Tavrel itself are for its user, and are closed at once.";

async function closeIfStuck(page: Page): Promise<boolean> {
  const isStuck = await Promise.race([
    page
      .evaluate("0")
      .catch(() => {})
      .then(() => false),
    new Promise<boolean>((resolve) => setTimeout(resolve, STUCK_MS, true)),
  ]);
  if (isStuck) await page.close();
  return isStuck;
}

export type AgentBrowser = ReturnType<typeof keepBrowser>;

/** The browser of one conversation. It starts with the first page, and again when it has ended. */
export function keepBrowser(folder: string, options: BrowserOptions) {
  // What a server that was killed has left there.
  rmSync(folder, { recursive: true, force: true });

  let running: Promise<RunningBrowser> | null = null;
  const tabs = new Map<string, Page>();
  let lastId = 0;
  let current: Page | null = null;
  /** Of the elements that the agent was told of last, by their numbers. */
  let references: string[] = [];

  /** Also for what pages open by themselves. */
  function addTab(page: Page): void {
    if (tabs.size === MAX_TABS) return void page.close();
    const id = String((lastId += 1));
    tabs.set(id, page);
    current = page;
    page.once("close", () => {
      tabs.delete(id);
      if (current === page) current = [...tabs.values()].at(-1) ?? null;
    });
  }

  async function start(): Promise<RunningBrowser> {
    const browser = await startBrowser(folder, options);
    browser.context.pages().forEach(addTab);
    browser.context.on("page", addTab);
    browser.context.once("close", () => (running = null));
    return browser;
  }

  /**
   * They would use up the processor, and hold up all that comes after them. Pages that have opened one
   * another share one process, and come to a halt together.
   */
  async function closeStuckTabs(): Promise<boolean> {
    const stuck = await Promise.all([...tabs.values()].map(closeIfStuck));
    return stuck.includes(true);
  }

  function currentTab(): Page {
    if (current) return current;
    throw new Error(NO_PAGE);
  }

  return {
    tabs: (): ReadonlyMap<string, Page> => tabs,
    currentTab,
    closeStuckTabs,
    async openTab({ isNew }: { isNew: boolean }): Promise<Page> {
      running ??= start().catch((error: unknown) => {
        running = null;
        throw error;
      });
      const { context } = await running;
      // The last one may have come to a halt since.
      if (!isNew) await closeStuckTabs();
      if (current && !isNew) return current;
      if (tabs.size === MAX_TABS) {
        throw new Error(`${MAX_TABS} tabs are open. Close one with browser_close_tab.`);
      }
      return context.newPage();
    },
    tab(id: string): Page {
      const page = tabs.get(id);
      if (!page) throw new Error(`There is no tab ${id}. browser_list_tabs tells which are open.`);
      return page;
    },
    switchTo: (page: Page) => void (current = page),
    /** Waits until the page has taken in what was done to it. */
    async settle(): Promise<void> {
      await new Promise((resolve) => setTimeout(resolve, REACTION_MS));
      await current?.waitForLoadState("load", { timeout: LOAD_MS }).catch(() => {});
      await (await running)?.keepOwnPagesOut();
      // A page behind another one draws nothing, and whoever asks it for a picture waits in vain.
      await currentTab().bringToFront();
    },
    /** What the current page holds, with a number for each element. */
    async outline(): Promise<string> {
      references = [];
      const outline = await currentTab().ariaSnapshot({ mode: "ai" });
      return outline.replace(
        /\[ref=(\w+)\]/g,
        (_, reference: string) => `[${references.push(reference) - 1}]`,
      );
    },
    element(index: number): Locator {
      const reference = references[index];
      if (reference) return currentTab().getByRef(reference);
      throw new Error(`There is no element ${index}. browser_get_state tells which there are.`);
    },
    async close(): Promise<void> {
      const browser = await running?.catch(() => null);
      await browser?.close();
    },
  };
}
