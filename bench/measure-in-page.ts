import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "@playwright/test";
import tailwindcss from "@tailwindcss/vite";
import { build, preview } from "vite";
import { findChromium } from "../scripts/find-chromium.ts";

/** Builds a page of this folder as the product is built, and opens it for a measurement. */
export async function measureInPage(
  file: string,
  measure: (page: Page) => Promise<void>,
): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), "bench-page-"));
  try {
    await build({
      configFile: false,
      logLevel: "error",
      plugins: [tailwindcss()],
      build: { outDir: folder, rolldownOptions: { input: `bench/${file}` } },
    });
    const server = await preview({
      configFile: false,
      build: { outDir: folder },
      preview: { host: "127.0.0.1", port: 0 },
    });
    const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
    try {
      const page = await browser.newPage();
      await page.goto(`${server.resolvedUrls?.local[0]}bench/${file}`);
      await measure(page);
    } finally {
      await browser.close();
      await server.close();
    }
  } finally {
    await rm(folder, { recursive: true });
  }
}
