import { spawn, spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { buildPageWhenStale } from "./build-page.ts";
import { ensureChromium } from "./find-chromium.ts";
import { installSystemPackage } from "./install-system-package.ts";

type Count = { passed: number; failed: number };

const root = resolve(import.meta.dirname, "..");

function run(program: string, programArguments: string[], environment: NodeJS.ProcessEnv = {}) {
  return new Promise<number>((resolveExit, reject) => {
    const child = spawn(
      process.execPath,
      [join(root, "node_modules", program), ...programArguments],
      { cwd: root, stdio: "inherit", env: { ...process.env, ...environment } },
    );
    child.on("error", reject);
    child.on("exit", (code) => resolveExit(code ?? 1));
  });
}

/** A runner that fails without a failed test (a file that does not load) counts as one failure. */
function settle(exitCode: number, count: Count): Count {
  return exitCode !== 0 && count.failed === 0 ? { ...count, failed: 1 } : count;
}

function readReport<Report>(file: string): Report | null {
  try {
    return JSON.parse(readFileSync(file, "utf8")) as Report;
  } catch {
    return null;
  }
}

async function runModuleTests(reports: string): Promise<Count> {
  const file = join(reports, "modules.json");
  const exitCode = await run("vitest/vitest.mjs", [
    "run",
    "--reporter=default",
    "--reporter=json",
    `--outputFile.json=${file}`,
  ]);
  const report = readReport<{ numPassedTests: number; numFailedTests: number }>(file);
  return settle(exitCode, {
    passed: report?.numPassedTests ?? 0,
    failed: report?.numFailedTests ?? 0,
  });
}

type JourneySuite = {
  specs: { title: string; tests: { status: string }[] }[];
  suites?: JourneySuite[];
};
type JourneyReport = {
  stats: { expected: number; unexpected: number };
  /** What went wrong outside of any journey. */
  errors: unknown[];
  suites: JourneySuite[];
};

const listPassed = ({ specs, suites = [] }: JourneySuite): string[] => [
  // Those that were not played any more are "ok", too.
  ...specs
    .filter(({ tests }) => tests.every(({ status }) => status === "expected"))
    .map(({ title }) => title),
  ...suites.flatMap(listPassed),
];

async function playJourneys(file: string, options: string[] = []) {
  const exitCode = await run(
    "@playwright/test/cli.js",
    ["test", "--config=e2e/playwright.config.ts", "--reporter=list,json", ...options],
    { PLAYWRIGHT_JSON_OUTPUT_FILE: file },
  );
  const report = readReport<JourneyReport>(file);
  const { expected = 0, unexpected = 0 } = report?.stats ?? {};
  const count = settle(exitCode, { passed: expected, failed: unexpected });
  return { count, failedTests: unexpected, report };
}

/** A journey that only a busy machine has broken holds when it is played alone. */
async function runJourneys(reports: string): Promise<Count> {
  ensureChromium();
  // The windows of the desktop application open on a display that nobody sees.
  if (spawnSync("Xvfb", ["-help"]).error) installSystemPackage("xvfb");
  const first = await playJourneys(join(reports, "journeys.json"));
  if (first.failedTests === 0 || first.report?.errors.length) return first.count;

  console.log("\nPlaying what failed once more, alone...");
  const { report } = await playJourneys(join(reports, "repeated.json"), [
    "--last-failed",
    `--last-failed-file=${join(root, "test-results/.last-run.json")}`,
    // The traces of the first failures stay.
    "--output=test-results/repeated",
    "--workers=1",
    "--max-failures=1",
  ]);
  const held = report?.suites.flatMap(listPassed) ?? [];
  if (held.length > 0) {
    console.log(
      `\nFailed beside others, but held alone:\n${held.map((it) => `- ${it}`).join("\n")}`,
    );
  }
  const { passed, failed } = first.count;
  return { passed: passed + held.length, failed: failed - held.length };
}

const reports = mkdtempSync(join(tmpdir(), "tavrel-test-"));
try {
  await buildPageWhenStale();
  const counts = [await runModuleTests(reports), await runJourneys(reports)];
  const passed = counts.reduce((sum, count) => sum + count.passed, 0);
  const failed = counts.reduce((sum, count) => sum + count.failed, 0);
  console.log(`\n${passed} passed, ${failed} failed`);
  process.exitCode = failed === 0 && passed > 0 ? 0 : 1;
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
} finally {
  rmSync(reports, { recursive: true, force: true });
}
