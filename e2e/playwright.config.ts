import { defineConfig } from "@playwright/test";
import { findChromium } from "../scripts/find-chromium.ts";

export default defineConfig({
  testDir: ".",
  outputDir: "../test-results",
  // Only what hangs should end by the clock: on a busy machine a journey takes several times as long.
  timeout: 300_000,
  // A start takes its time where other things run, too.
  expect: { timeout: 60_000 },
  // Each worker starts a stack of its own; more of them than this starve one another.
  workers: 4,
  fullyParallel: true,
  use: {
    actionTimeout: 60_000,
    launchOptions: { executablePath: findChromium() ?? undefined },
    // Its pictures would take a third of the machine's time.
    trace: { mode: "retain-on-failure", screenshots: false },
    screenshot: "only-on-failure",
  },
});
