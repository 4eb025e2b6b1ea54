import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    setupFiles: ["scripts/wait-patiently.ts"],
    // Only what hangs should end by the clock: on a busy machine everything takes several times as long.
    expect: { poll: { timeout: 60_000 } },
    testTimeout: 120_000,
    projects: [
      {
        extends: true,
        test: {
          name: "page",
          include: ["src/**/*.test.{ts,tsx}"],
          globalSetup: "src/api/test-servers/start-test-servers.ts",
          // A new context for each file takes far less time than a new process.
          pool: "vmForks",
          setupFiles: ["scripts/borrow-from-node.ts"],
        },
      },
      {
        extends: true,
        test: {
          name: "programs",
          include: ["{scripts,desktop,platform,tools,bench}/**/*.test.{ts,tsx}"],
        },
      },
    ],
  },
});
