/**
 * How much script each page needs when it is the first to be opened, until it shows its content, and
 * how soon it is seen:
 * node --import tsx bench/first-screen.ts
 */
import { gzipSync } from "node:zlib";
import { type Browser, chromium, type Response } from "@playwright/test";
import { findChromium } from "../scripts/find-chromium.ts";
import { getMedian } from "./get-median.ts";
import { servePage } from "./serve-page.ts";
import { SCRIPT_BUDGET_KB, weighPages } from "./weigh-pages.ts";

const LOADS = 9;

type PageGlobals = {
  frameShownAt?: number;
  /** As a moment, not since the page was opened. */
  contentShownAt?: number;
};

/** Opens an address like somebody who has been here before, but with an empty cache. */
async function load(browser: Browser, address: string) {
  const context = await browser.newContext();
  await context.addInitScript(() => {
    localStorage.setItem("velquin-onboarded", "1");
    new MutationObserver((_changes, observer) => {
      if (!document.querySelector("[data-testid=root-layout]")) return;
      observer.disconnect();
      requestAnimationFrame((time) => {
        (globalThis as unknown as PageGlobals).frameShownAt = time;
      });
    }).observe(document, { childList: true, subtree: true });
    new MutationObserver((_changes, observer) => {
      // What depends on answers of the server may follow; where the user writes, the composer may not.
      const isForWriting = /^\/(?:conversations(?:\/|$)|$)/.test(location.pathname);
      const content = document.querySelector(
        isForWriting
          ? "[data-testid=chat-input]"
          : "#root-outlet, header:has(+ [data-testid=shared-conversation])",
      );
      if (!content || (!isForWriting && !content.textContent)) return;
      observer.disconnect();
      (globalThis as unknown as PageGlobals).contentShownAt =
        performance.timeOrigin + performance.now();
    }).observe(document, { attributes: true, childList: true, subtree: true });
  });
  const page = await context.newPage();
  const responses: Response[] = [];
  page.on("response", (response) => responses.push(response));
  await page.goto(address);
  await page.waitForFunction(() => (globalThis as unknown as PageGlobals).contentShownAt);
  await page.waitForLoadState("networkidle");

  const seen = await page.evaluate((path) => {
    const { frameShownAt, contentShownAt } = globalThis as unknown as PageGlobals;
    return {
      contentShownAt: contentShownAt ?? Infinity,
      /** False for an address that leads elsewhere. */
      isPage: location.pathname === path,
      firstPaint: performance.getEntriesByName("first-paint")[0]?.startTime ?? NaN,
      frameShownAt: frameShownAt ?? NaN,
    };
  }, new URL(address).pathname);
  const scripts = new Map<string, number>();
  /** What the user doesn't wait for. */
  const later = new Map<string, number>();
  let requestCount = 0;
  for (const response of responses) {
    const isLater = response.request().timing().startTime > seen.contentShownAt;
    if (!isLater) requestCount += 1;
    if (!response.url().endsWith(".js")) continue;
    const size = gzipSync(await response.body()).length / 1024;
    (isLater ? later : scripts).set(response.url(), size);
  }
  await context.close();
  return { scripts, later, requestCount, ...seen };
}

const sum = (sizes: [string, number][]) => sizes.reduce((total, [, size]) => total + size, 0);
const median = (times: number[]) => Math.round(getMedian(times));

/** Tells whether every page keeps to the budget. */
async function measure(browser: Browser, host: string, conversationId: string): Promise<boolean> {
  const first = await load(browser, host);
  const timed = [first];
  while (timed.length < LOADS) timed.push(await load(browser, host));

  const pages = [];
  // One after the other: what comes before the content depends on how busy the machine is.
  for (const path of weighPages("build").keys()) {
    const address = path.replace(":conversationId", conversationId).replace(/:\w+|\*/g, "some");
    const { scripts, later, requestCount, isPage } = await load(browser, host + address);
    if (!isPage) continue;
    const own = [...scripts].filter(([url]) => !first.scripts.has(url));
    pages.push({
      path,
      requestCount,
      size: sum([...scripts]),
      ownSize: sum(own),
      laterSize: sum([...later]),
    });
  }
  console.table(
    pages.map(({ path, requestCount, size, ownSize, laterSize }) => ({
      page: path,
      "KB of script": Math.round(size),
      "not on the first screen": Math.round(ownSize * 10) / 10,
      "KB afterwards": Math.round(laterSize),
      requests: requestCount,
      [`at most ${SCRIPT_BUDGET_KB}`]: size <= SCRIPT_BUDGET_KB,
    })),
  );
  console.table({
    "first paint": { ms: median(timed.map(({ firstPaint }) => firstPaint)) },
    "the page's frame": { ms: median(timed.map(({ frameShownAt }) => frameShownAt)) },
  });
  return pages.every(({ size }) => size <= SCRIPT_BUDGET_KB);
}

const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
const served = await servePage();
try {
  if (!(await measure(browser, served.address, served.conversationId))) process.exitCode = 1;
} finally {
  await browser.close();
  await served.close();
}
