/*
 * Runs the module tests with Vitest and then the journeys with Playwright, and sums both up in one
 * exit code. Each runner is a child process that writes a JSON report into a temporary folder,
 * from which an Outcome is made. Reported failures are run once more with a single worker, and
 * those that pass then count as passed. A runner that fails without naming a test still counts as
 * a failure.
 */
import { spawn, spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, relative, resolve } from "node:path";
import { buildPageWhenStale } from "./build-page.ts";
import { ensureChromium } from "./find-chromium.ts";
import { installSystemPackage } from "./install-system-package.ts";

/** What a runner has found. A failure is its test's title, and why it failed. */
type Outcome = { passed: number; failures: Map<string, string> };

const root = resolve(import.meta.dirname, "..");

/**
 * Resolves with the exit code also when tests fail; it rejects only when the process can't be
 * started or controlled.
 */
function run(program: string, programArguments: string[], environment: NodeJS.ProcessEnv = {}) {
  return new Promise<number>((resolveExit, reject) => {
    const child = spawn(
      process.execPath,
      [join(root, "node_modules", program), ...programArguments],
      { cwd: root, stdio: "inherit", env: { ...process.env, ...environment } },
    );
    child.on("error", reject);
    // The code is null when a signal ended the child, which counts as failing.
    child.on("exit", (code) => resolveExit(code ?? 1));
  });
}

/**
 * Null when the runner wrote no file or no valid JSON. Callers then see no tests, and settle makes
 * a failure of the exit code.
 */
function readReport<Report>(file: string): Report | null {
  try {
    return JSON.parse(readFileSync(file, "utf8")) as Report;
  } catch {
    return null;
  }
}

/** A runner that fails without a failed test (a file that does not load) counts as one failure. */
function settle(runner: string, exitCode: number, { passed, failures }: Outcome): Outcome {
  // Named failures already explain a bad exit code. With code 1 and none, the result holds one
  // entry under the runner's name.
  if (exitCode === 0 || failures.size > 0) return { passed, failures };
  return { passed, failures: new Map([[runner, `ended with exit code ${exitCode}`]]) };
}

/** What only a busy machine has broken holds when it runs alone. */
function forgiveHeld({ passed, failures }: Outcome, heldAlone: string[]): Outcome {
  // The repeated run may also pass tests that had passed before; counting those would add them
  // twice.
  const held = heldAlone.filter((title) => failures.has(title));
  if (held.length > 0) {
    console.log(
      `\nFailed beside others, but held alone:\n${held.map((it) => `- ${it}`).join("\n")}`,
    );
  }
  // With 8 passed and 2 failed, one of which held alone, this gives 9 passed and 1 failure.
  return {
    passed: passed + held.length,
    failures: new Map([...failures].filter(([title]) => !held.includes(title))),
  };
}

type ModuleReport = {
  testResults: {
    name: string;
    assertionResults: { fullName: string; status: string; failureMessages: string[] }[];
  }[];
};

async function testModules(file: string, options: string[] = []) {
  const exitCode = await run("vitest/vitest.mjs", [
    "run",
    "--reporter=default",
    "--reporter=json",
    `--outputFile.json=${file}`,
    ...options,
  ]);
  const results = readReport<ModuleReport>(file)?.testResults ?? [];
  // Titles are the keys by which the two runs are compared, so the file is part of them: the same
  // name may occur in two files.
  const tests = results.flatMap(({ name, assertionResults }) =>
    assertionResults.map(({ fullName, status, failureMessages }) => ({
      file: name,
      title: `${relative(root, name)}: ${fullName}`,
      status,
      reason: failureMessages.join("\n"),
    })),
  );
  const passed = tests.filter(({ status }) => status === "passed").map(({ title }) => title);
  const failed = tests.filter(({ status }) => status === "failed");
  const outcome = settle("module tests", exitCode, {
    passed: passed.length,
    failures: new Map(failed.map(({ title, reason }) => [title, reason])),
  });
  // A file with several failed tests is listed once.
  return { outcome, passed, failedFiles: [...new Set(failed.map((test) => test.file))] };
}

async function runModuleTests(reports: string): Promise<Outcome> {
  const first = await testModules(join(reports, "modules.json"));
  // Also returns when a file didn't load and no test failed: there is no failed test whose file
  // could be repeated.
  if (first.failedFiles.length === 0) return first.outcome;

  console.log("\nTesting what failed once more, alone...");
  // Whole files run again, but only the passed titles are used. What fails twice keeps its first
  // reason.
  const { passed } = await testModules(join(reports, "repeated-modules.json"), [
    "--maxWorkers=1",
    ...first.failedFiles,
  ]);
  return forgiveHeld(first.outcome, passed);
}

type JourneySuite = {
  specs: {
    title: string;
    tests: { status: string; results: { error?: { message?: string } }[] }[];
  }[];
  suites?: JourneySuite[];
};
type JourneyReport = {
  /** What went wrong outside of any journey. */
  errors: unknown[];
  suites: JourneySuite[];
};

/**
 * Suites nest to any depth; their specs end up in one flat list, outer ones first.
 */
const listJourneys = ({ specs, suites = [] }: JourneySuite): JourneySuite["specs"] => [
  ...specs,
  ...suites.flatMap(listJourneys),
];

async function playJourneys(file: string, options: string[] = []) {
  const exitCode = await run(
    "@playwright/test/cli.js",
    ["test", "--config=e2e/playwright.config.ts", "--reporter=list,json", ...options],
    { PLAYWRIGHT_JSON_OUTPUT_FILE: file },
  );
  const report = readReport<JourneyReport>(file);
  const journeys = report?.suites.flatMap(listJourneys) ?? [];
  const having = (wanted: string) =>
    journeys.filter(({ tests }) => tests.some(({ status }) => status === wanted));
  // Those that were not played any more are "skipped".
  const passed = having("expected").map(({ title }) => title);
  // The reasons of all attempts are joined; an attempt without an error adds an empty line.
  const failures = new Map(
    having("unexpected").map(({ title, tests }) => [
      title,
      tests.flatMap(({ results }) => results.map(({ error }) => error?.message ?? "")).join("\n"),
    ]),
  );
  // A repeat needs failed journeys and a report without errors from outside of them.
  return {
    outcome: settle("journeys", exitCode, { passed: passed.length, failures }),
    passed,
    isWorthRepeating: failures.size > 0 && !report?.errors.length,
  };
}

async function runJourneys(reports: string): Promise<Outcome> {
  ensureChromium();
  // The windows of the desktop application open on a display that nobody sees.
  if (spawnSync("Xvfb", ["-help"]).error) installSystemPackage("xvfb");
  const first = await playJourneys(join(reports, "journeys.json"));
  if (!first.isWorthRepeating) return first.outcome;

  console.log("\nPlaying what failed once more, alone...");
  // The first run leaves the list of failures that --last-failed reads. The repeat stops at its
  // first failure; journeys not played by then aren't in `passed` and so remain failures.
  const { passed } = await playJourneys(join(reports, "repeated-journeys.json"), [
    "--last-failed",
    `--last-failed-file=${join(root, "test-results/.last-run.json")}`,
    "--trace=retain-on-failure",
    // The pictures of the first failures stay.
    "--output=test-results/repeated",
    "--workers=1",
    "--max-failures=1",
  ]);
  return forgiveHeld(first.outcome, passed);
}

const reports = mkdtempSync(join(tmpdir(), "tavrel-test-"));
try {
  await buildPageWhenStale();
  // The awaits run in order, so the journeys start only after the module tests have ended.
  const outcomes = [await runModuleTests(reports), await runJourneys(reports)];
  const passed = outcomes.reduce((sum, outcome) => sum + outcome.passed, 0);
  const failures = outcomes.flatMap((outcome) => [...outcome.failures]);
  // Once more at the end, where they are found.
  for (const [title, reason] of failures) console.log(`\nFAILED ${title}\n${reason}`);
  console.log(`\n${passed} passed, ${failures.length} failed`);
  // Zero failures aren't enough: a run in which nothing passed fails too. Setting exitCode, unlike
  // calling exit, lets the finally block remove the folder.
  process.exitCode = failures.length === 0 && passed > 0 ? 0 : 1;
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
} finally {
  rmSync(reports, { recursive: true, force: true });
}
