import { defineConfig } from "@playwright/test";
import { findWindowlessChromium } from "../scripts/find-chromium.ts";

/** They start stacks or build pages of their own. Short journeys fill the end of a run better. */
const LONG_STARTS = /(desktop|gate|kit|managed-agents|mock-mode)\.spec/;

export default defineConfig({
  testDir: ".",
  outputDir: "../test-results",
  // Only what hangs should end by the clock: on a busy machine a journey takes several times as long.
  timeout: 300_000,
  // A start takes its time where other things run, too.
  expect: { timeout: 60_000 },
  // Each worker starts a stack of its own; more of them than this starve one another.
  workers: 5,
  fullyParallel: true,
  projects: [
    { name: "own start", testMatch: LONG_STARTS },
    { name: "shared stack", testIgnore: LONG_STARTS },
  ],
  use: {
    actionTimeout: 60_000,
    launchOptions: {
      executablePath: findWindowlessChromium() ?? undefined,
      // A page that lives for seconds pays for optimized code and never gains by it.
      args: [
        "--js-flags=--no-maglev --no-opt",
        // A microphone that gives a tone.
        "--use-fake-device-for-media-stream",
        "--use-fake-ui-for-media-stream",
      ],
    },
    screenshot: "only-on-failure",
  },
});
