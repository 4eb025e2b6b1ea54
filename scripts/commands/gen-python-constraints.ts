import { spawnSync, type SpawnSyncReturns } from "node:child_process";
import { readFileSync } from "node:fs";
import { isStartedProgram } from "../node-program.ts";
import { buildAgentServerCommand, UVX_CONSTRAINTS_FILE } from "../stack/agent-server-command.ts";
import { buildAutomationCommand } from "../stack/automation-command.ts";
import { SHARED_DEFAULTS } from "../stack/defaults.ts";
import { hasCode, messageOf } from "../stack/errors.ts";
import { replaceFile } from "./replace-file.ts";
import { refuseArguments, runCommand, startFailure } from "./run-command.ts";

/** Fixes the version of every Python package that the default launches install. */

const MIN_RELEASE_AGE_DAYS = 7;
const REFRESH_AFTER_DAYS = 7;
const DAY_MS = 86_400_000;

const REQUIREMENTS_PREFIX = "# requirements: ";
const CUTOFF_PREFIX = "# exclude-newer: ";

/** What the launches would install, read from their command lines so that the two can't differ. */
export function launchRequirements(): string[] {
  return [buildAgentServerCommand({}, ""), buildAutomationCommand({}, "")].flatMap(({ args }) =>
    args.filter((_, index) => ["--from", "--with"].includes(args[index - 1] ?? "")),
  );
}

export function releaseAgeCutoff(now: Date): string {
  const day = new Date(now.getTime() - MIN_RELEASE_AGE_DAYS * DAY_MS).toISOString().slice(0, 10);
  return `${day}T00:00:00Z`;
}

export function isCurrent(text: string, requirements: string[], cutoff: string): boolean {
  const read = (prefix: string) =>
    text
      .split("\n")
      .find((line) => line.startsWith(prefix))
      ?.slice(prefix.length);
  const age = Date.parse(cutoff) - Date.parse(read(CUTOFF_PREFIX) ?? "");
  return read(REQUIREMENTS_PREFIX) === requirements.join(" ") && age < REFRESH_AFTER_DAYS * DAY_MS;
}

export function buildCompileArgs(
  requirements: string[],
  cutoff: string,
  pythonRequest: string,
): string[] {
  const oldestPython = />=\s*(\d+\.\d+)/.exec(pythonRequest)?.[1];
  if (!oldestPython) throw new Error(`no lower bound in python.uvxRequest: ${pythonRequest}`);
  // Our own releases resolve on the day on which they are published.
  const exemptions = requirements
    .filter((requirement) => requirement.includes("=="))
    .flatMap((requirement) => [
      "--exclude-newer-package",
      `${requirement.split("==")[0]}=2100-01-01T00:00:00Z`,
    ]);
  return [
    "pip",
    "compile",
    "--no-config",
    "--universal",
    "--python-version",
    oldestPython,
    "--exclude-newer",
    cutoff,
    ...exemptions,
    "--no-header",
    "--no-annotate",
    "--quiet",
    "-",
  ];
}

/** Null when there is no resolution; the exit status then tells why. */
function resolveVersions(requirements: string[], cutoff: string): string | null {
  let resolver: SpawnSyncReturns<string> | undefined;
  try {
    resolver = spawnSync(
      "uv",
      buildCompileArgs(requirements, cutoff, SHARED_DEFAULTS.python.uvxRequest),
      {
        input: `${requirements.join("\n")}\n`,
        encoding: "utf8",
        stdio: ["pipe", "pipe", "inherit"],
      },
    );
  } catch (error) {
    console.error(`gen-python-constraints: ${messageOf(error)}`);
  }
  if (resolver?.error) throw startFailure("uv", resolver.error);
  if (resolver?.status === 0) return resolver.stdout;
  process.exitCode = resolver?.status ?? 1;
  console.error(`gen-python-constraints: no resolution with packages uploaded before ${cutoff}`);
  return null;
}

function readConstraints(): string {
  try {
    return readFileSync(UVX_CONSTRAINTS_FILE, "utf8");
  } catch (error) {
    if (hasCode(error, "ENOENT")) return "";
    throw error;
  }
}

if (isStartedProgram(import.meta.filename)) {
  await runCommand("gen-python-constraints", () => {
    refuseArguments();
    const requirements = launchRequirements();
    const cutoff = releaseAgeCutoff(new Date());
    if (isCurrent(readConstraints(), requirements, cutoff)) {
      console.log("config/python-constraints.txt is current.");
      return;
    }
    const versions = resolveVersions(requirements, cutoff);
    if (versions === null) return;
    const header = [
      "# Exact versions of every Python package the default agent-server and",
      "# automation launches install. Passed to uvx as --constraints.",
      "# Written by scripts/gen-python-constraints; do not edit.",
      REQUIREMENTS_PREFIX + requirements.join(" "),
      CUTOFF_PREFIX + cutoff,
    ];
    replaceFile(UVX_CONSTRAINTS_FILE, `${header.join("\n")}\n${versions}`);
    console.log(`Wrote config/python-constraints.txt (cutoff ${cutoff}).`);
  });
}
