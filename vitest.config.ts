import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";

/** The largest files come first, but those that kill servers again and again are small and take long. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => moduleId.includes("crash-cycles");
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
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
          // Most files need no process of their own, and starting one takes longer than their tests.
          isolate: false,
          include: ["{scripts,desktop,platform,tools,bench}/**/*.test.{ts,tsx}"],
        },
      },
    ],
  },
});
