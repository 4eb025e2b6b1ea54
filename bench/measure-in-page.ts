/*
 * Builds a benchmark page into a temporary folder, serves it on a free local port and hands it,
 * opened in Chromium, to the caller's measurement. The caller reaches the page's own functions
 * through call and its memory through measureHeap, which talks to the browser by a DevTools
 * session. Browser, server and folder last as long as the measurement and are cleared away even if
 * it fails.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "@playwright/test";
import tailwindcss from "@tailwindcss/vite";
import { build, preview } from "vite";
import { findChromium } from "../scripts/find-chromium.ts";

export type MeasuredPage = {
  page: Page;
  /** Calls a function that the script has put on its window. */
  call: <Result>(name: string, ...values: unknown[]) => Promise<Result>;
  /** In MB, without what is no longer needed. */
  measureHeap: () => Promise<number>;
};

async function watchPage(page: Page): Promise<MeasuredPage> {
  const session = await page.context().newCDPSession(page);
  return {
    page,
    // Name and values travel as one argument, since evaluate takes no more, and are serialised on
    // the way, so functions can't be handed in.
    call: (name, ...values) =>
      page.evaluate(([name, values]) => Reflect.apply(Reflect.get(window, name), null, values), [
        name,
        values,
      ] as const),
    async measureHeap() {
      await session.send("HeapProfiler.collectGarbage");
      return (await session.send("Runtime.getHeapUsage")).usedSize / 1_000_000;
    },
  };
}

/** Builds a page with a script of this folder as the product is built, and opens it for a measurement. */
export async function measureInPage(
  script: string,
  measure: (page: MeasuredPage) => Promise<void>,
): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), "bench-page-"));
  try {
    await build({
      configFile: false,
      logLevel: "error",
      plugins: [
        tailwindcss(),
        {
          name: "measured-page",
          transformIndexHtml: {
            order: "pre",
            // Runs before Vite reads the page for scripts to bundle, so that the one named here is
            // built along.
            handler: (html) => html.replace("MEASURED_PAGE", script),
          },
        },
      ],
      build: { outDir: folder, rolldownOptions: { input: "bench/page.html" } },
    });
    const server = await preview({
      configFile: false,
      build: { outDir: folder },
      preview: { host: "127.0.0.1", port: 0 },
    });
    const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
    try {
      const page = await browser.newPage();
      await page.goto(`${server.resolvedUrls?.local[0]}bench/page.html`);
      await measure(await watchPage(page));
    } finally {
      await browser.close();
      await server.close();
    }
  } finally {
    await rm(folder, { recursive: true });
  }
}
