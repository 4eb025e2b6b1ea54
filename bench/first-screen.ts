/**
 * How much script each page needs when it is the first to be opened, until its composer is there if it
 * has one, and how soon it is seen:
 * node --import tsx bench/first-screen.ts
 */
import { once } from "node:events";
import { cp, mkdtemp, rm } from "node:fs/promises";
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { type Browser, chromium, type Response } from "@playwright/test";
import { chooseRehearsal } from "../platform/agent-server/src/choose-rehearsal.ts";
import { startServer } from "../platform/agent-server/src/start-server.ts";
import { buildPageWhenStale } from "../scripts/build-page.ts";
import { findChromium } from "../scripts/find-chromium.ts";
import { startIngress } from "../scripts/ingress.ts";
import { parseArgs, startStaticServer } from "../scripts/static-server.ts";

const SCRIPT_BUDGET_KB = 300;
const LOADS = 9;

const addressOf = (server: Server) => `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

type Route = { id: string; parentId?: string; path?: string };
type PageGlobals = {
  __reactRouterManifest: { routes: Record<string, Route> };
  frameShownAt?: number;
  /** As a moment, not since the page was opened. */
  composerShownAt?: number;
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
      if (!document.querySelector("[data-testid=chat-input]")) return;
      observer.disconnect();
      (globalThis as unknown as PageGlobals).composerShownAt =
        performance.timeOrigin + performance.now();
    }).observe(document, { attributes: true, childList: true, subtree: true });
  });
  const page = await context.newPage();
  const responses: Response[] = [];
  page.on("response", (response) => responses.push(response));
  await page.goto(address);
  // On a busy machine the scripts take longer than a network may be idle.
  await page.locator("h1, h2, main").first().waitFor();
  await page.waitForLoadState("networkidle");

  const seen = await page.evaluate(() => {
    const { frameShownAt, composerShownAt, __reactRouterManifest } =
      globalThis as unknown as PageGlobals;
    return {
      composerShownAt: composerShownAt ?? Infinity,
      firstPaint: performance.getEntriesByName("first-paint")[0]?.startTime ?? NaN,
      frameShownAt: frameShownAt ?? NaN,
      routes: __reactRouterManifest.routes,
    };
  });
  const scripts = new Map<string, number>();
  /** What the user doesn't wait for before they can write. */
  const later = new Map<string, number>();
  for (const response of responses) {
    if (!response.url().endsWith(".js")) continue;
    const isLater = response.request().timing().startTime > seen.composerShownAt;
    const size = gzipSync(await response.body()).length / 1024;
    (isLater ? later : scripts).set(response.url(), size);
  }
  await context.close();
  return { scripts, later, ...seen };
}

/** An address for each page of the route table. */
function listPages(routes: Record<string, Route>): string[] {
  const pathOf = ({ parentId = "", path = "" }: Route): string => {
    const parent = routes[parentId];
    return parent ? `${pathOf(parent)}/${path}` : path;
  };
  const parents = new Set(Object.values(routes).map(({ parentId }) => parentId));
  const paths = Object.values(routes)
    .filter(({ id }) => !parents.has(id))
    .map((route) => pathOf(route).replaceAll(/\/+/g, "/"));
  return [...new Set(paths)];
}

const sum = (sizes: [string, number][]) => sizes.reduce((total, [, size]) => total + size, 0);
const median = (times: number[]) =>
  Math.round(times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)] ?? NaN);

/** Tells whether every page keeps to the budget. */
async function measure(browser: Browser, host: string): Promise<boolean> {
  const first = await load(browser, host);
  const timed = [first];
  while (timed.length < LOADS) timed.push(await load(browser, host));

  const paths = listPages(first.routes);
  const pages = [];
  // One after the other: what comes before the composer depends on how busy the machine is.
  for (const path of paths) {
    const { scripts, later } = await load(browser, host + path.replace(/:\w+|\*/g, "some"));
    const own = [...scripts].filter(([url]) => !first.scripts.has(url));
    pages.push({ path, size: sum([...scripts]), ownSize: sum(own), laterSize: sum([...later]) });
  }
  console.table(
    pages.map(({ path, size, ownSize, laterSize }) => ({
      page: path,
      "KB of script": Math.round(size),
      "not on the first screen": Math.round(ownSize * 10) / 10,
      "KB after the composer": Math.round(laterSize),
      [`at most ${SCRIPT_BUDGET_KB}`]: size <= SCRIPT_BUDGET_KB,
    })),
  );
  console.table({
    "first paint": { ms: median(timed.map(({ firstPaint }) => firstPaint)) },
    "the page's frame": { ms: median(timed.map(({ frameShownAt }) => frameShownAt)) },
  });
  return pages.every(({ size }) => size <= SCRIPT_BUDGET_KB);
}

const home = await mkdtemp(join(tmpdir(), "first-screen-"));
const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
await buildPageWhenStale();
// A build that begins meanwhile must not change what is measured.
const directory = join(home, "page");
await cp("build", directory, { recursive: true });
const agentServer = await startServer({
  host: "127.0.0.1",
  port: 0,
  environment: { HOME: home, VQ_SECRET_KEY: "secret", VQ_SESSION_API_KEYS_0: "key" },
  log: { info() {}, warn() {}, error: console.error },
});
// Without a language model, some pages show only the way to one.
await chooseRehearsal({ host: agentServer.address, apiKey: "key" });
const site = await startStaticServer(
  parseArgs(["--dir", directory, "--port", "0", "--session-api-key", "key"]),
);
const ingress = startIngress({
  port: 0,
  host: "127.0.0.1",
  routes: { "/api": agentServer.address, "/server_info": agentServer.address },
  defaultBackend: addressOf(site),
  noReferrerPrefixes: [],
  runtimeServicesInfo: null,
});
await once(ingress, "listening");
try {
  if (!(await measure(browser, addressOf(ingress)))) process.exitCode = 1;
} finally {
  await browser.close();
  for (const server of [ingress, site]) {
    server.close();
    server.closeAllConnections();
  }
  await agentServer.close();
  await rm(home, { recursive: true, force: true });
}
