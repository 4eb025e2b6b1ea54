import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["{src,scripts,desktop,platform,tools,bench}/**/*.test.{ts,tsx}"],
    setupFiles: "scripts/wait-patiently.ts",
    // Only what hangs should end by the clock: on a busy machine everything takes several times as long.
    expect: { poll: { timeout: 60_000 } },
    testTimeout: 120_000,
  },
});
