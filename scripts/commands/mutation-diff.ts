/*
 * Runs Stryker on the production sources that a branch has changed. Git lists the paths,
 * isProductionSource sifts them, and what remains goes to the tool as one comma-separated list. A
 * failing git or Stryker passes its status on; with nothing to mutate the status is 0.
 */
import { spawnSync } from "node:child_process";
import { join } from "node:path";
import { isStartedProgram } from "../node-program.ts";

const root = join(import.meta.dirname, "../..");

const TOOL = join(root, "node_modules/@stryker-mutator/core/bin/stryker.js");

const NOT_FOR_PRODUCTION =
  /\/(?:__tests__|tests?|(?:__)?fixtures(?:__)?|(?:__)?snapshots(?:__)?|generated|mocks|dev)\/|\.(?:test|spec|d|gen|generated)\.tsx?$/;

export function isProductionSource(path: string): boolean {
  const file = path.replaceAll("\\", "/");
  return /^src\/.+\.tsx?$/.test(file) && !NOT_FOR_PRODUCTION.test(file);
}

/** Changes the page's sources that differ from the base, one mistake at a time, to see if a test notices. */
function main(base = "main"): number {
  // Three dots compare HEAD with the point where it left the base, so later commits on the base do
  // not count. The filter has no D, as a deleted file cannot be mutated. A base that begins with a
  // dash is not taken for an option.
  const range = [
    "diff",
    "--name-only",
    "--diff-filter=ACMRTUXB",
    "--end-of-options",
    `${base}...HEAD`,
    "--",
  ];
  const changed = spawnSync("git", range, { cwd: root, encoding: "utf8", windowsHide: true });
  if (changed.status !== 0) {
    const reason = changed.stderr || changed.error?.message || "unknown error";
    console.error(`Unable to determine changed files against ${base}: ${reason.trim()}`);
    // The status is null when git could not start or was ended by a signal.
    return changed.status ?? 1;
  }
  const files = changed.stdout.split(/\r?\n/).filter(isProductionSource);
  if (files.length === 0) {
    console.log(`No changed production files to mutate against ${base}.`);
    return 0;
  }
  const args = [TOOL, "run", "--incremental", "--force", "--mutate", files.join(",")];
  const run = spawnSync(process.execPath, args, { cwd: root, stdio: "inherit", windowsHide: true });
  if (run.error) console.error(`Unable to start Stryker: ${run.error.message}`);
  return run.status ?? 1;
}

if (isStartedProgram(import.meta.filename)) process.exitCode = main(process.argv[2]);
