import { readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { parseArgs } from "node:util";
import { isStartedProgram } from "../node-program.ts";
import { messageOf, requestFailureOf } from "../stack/errors.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { readSite } from "./run-command.ts";

export const SDK_PACKAGES = [
  "velquin-sdk",
  "velquin-tools",
  "velquin-workspace",
  "velquin-agent-server",
];
export const CLIENT_PACKAGE_NAME = "@velquin/agent-server-client";
export const AUTOMATION_PACKAGE_NAME = process.env.AUTOMATION_PACKAGE_NAME || "velquin-automation";

const RETRY_COUNT = 3;
const RETRY_DELAY_MS = 1000;
const LONGEST_ANSWER_MS = 30_000;

type Mismatch = { package: string; expected: string; actual: string | null };
type Sourced = { version: string; label: string };

const colour = (code: number) => (text: string) => `\x1b[${code}m${text}\x1b[0m`;
const red = colour(31);
const green = colour(32);
const yellow = colour(33);
const cyan = colour(36);
const dim = colour(2);

const HELP = `SDK Version Sync Check

Verifies that the released velquin-automation package on the index uses the SDK version expected
for that automation release. The automation version is read from versions.automation, the expected
SDK version from versions.agentServer in config/defaults.json.

Usage: check-sdk-version-sync [options]

Options:
  --check-pypi   Also check the latest SDK version on PyPI
  --help, -h     Show this help

Environment variables:
  PYTHON_INDEX_URL            Address of the package index that answers /pypi/NAME/json (required)
  EXPECTED_SDK_VERSION        Override the expected SDK version (instead of reading from config/defaults.json)
  AUTOMATION_PACKAGE_NAME     Override the automation package name (default: velquin-automation)
  AUTOMATION_PACKAGE_VERSION  Override the automation package version (instead of reading from config/defaults.json)`;

export function normalizeVersion(version: string | null | undefined): string | null {
  if (!version) return null;
  const parts = version.split(/[-+]/, 1)[0]?.split(".") ?? [];
  return [0, 1, 2].map((index) => Number.parseInt(parts[index] ?? "", 10) || 0).join(".");
}

export function versionsEqual(v1?: string | null, v2?: string | null): boolean {
  return normalizeVersion(v1) === normalizeVersion(v2);
}

export function parseSdkVersionsFromRequiresDist(requiresDist: string[]): Record<string, string> {
  const versions: Record<string, string> = {};
  for (const name of SDK_PACKAGES) {
    const version = requiresDist
      .filter((entry) => entry.toLowerCase().startsWith(name))
      .map((entry) => /[<>=~!]\s*(\d+(?:\.\d+)*)/.exec(entry)?.[1])
      .find((found) => found !== undefined);
    if (version) versions[name] = version;
  }
  return versions;
}

export function findClientPinMismatch(
  pinnedVersion: string | null | undefined,
  expectedVersion: string,
): Mismatch | null {
  // A range would admit versions that the pinned agent server doesn't know.
  if (pinnedVersion && /^\d/.test(pinnedVersion) && versionsEqual(pinnedVersion, expectedVersion)) {
    return null;
  }
  return {
    package: CLIENT_PACKAGE_NAME,
    expected: expectedVersion,
    actual: pinnedVersion || null,
  };
}

function readJson(path: string) {
  return JSON.parse(readFileSync(join(APPLICATION_DIRECTORY, path), "utf8"));
}

export function readClientPin(): string | null {
  return readJson("package.json").dependencies?.[CLIENT_PACKAGE_NAME] ?? null;
}

function readVersion(variable: string, field: string, pinned: string): Sourced {
  const version = process.env[variable]?.trim();
  return version
    ? { version, label: `${variable} env var` }
    : { version: pinned, label: `config/defaults.json (versions.${field})` };
}

const ask = (address: string) => fetch(address, { signal: AbortSignal.timeout(LONGEST_ANSWER_MS) });

function indexAddress(...path: string[]): string {
  const index = readSite("PYTHON_INDEX_URL");
  if (!index) {
    throw new Error(
      "PYTHON_INDEX_URL is not set. Give it the address of the Python package index, without the path /pypi.",
    );
  }
  return [index, "pypi", ...path, "json"].join("/");
}

async function fetchLatestVersion(name: string): Promise<string | null> {
  const address = indexAddress(name);
  try {
    const answer = await ask(address);
    return answer.ok ? ((await answer.json()).info.version ?? null) : null;
  } catch {
    return null;
  }
}

class NotPublishedError extends Error {}

async function fetchDependenciesOnce(address: string, release: string): Promise<string[]> {
  const answer = await ask(address).catch((error: unknown) => {
    throw new Error(`The package index cannot be reached: ${requestFailureOf(error)}`);
  });
  if (answer.status === 404) {
    throw new NotPublishedError(
      `Package ${release} not found on PyPI (404). Check the package name and version.`,
    );
  }
  if (!answer.ok) {
    throw new Error(`Failed to fetch ${release} from PyPI: ${answer.status} ${answer.statusText}`);
  }
  return (await answer.json()).info?.requires_dist ?? [];
}

async function fetchDependencies(name: string, version: string): Promise<string[]> {
  const address = indexAddress(name, version);
  console.log(dim(`Fetching ${address}`));
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await fetchDependenciesOnce(address, `${name}==${version}`);
    } catch (error) {
      if (error instanceof NotPublishedError || attempt === RETRY_COUNT) throw error;
      const delay = RETRY_DELAY_MS * attempt;
      console.log(yellow(`Retry ${attempt}/${RETRY_COUNT - 1} after ${delay}ms...`));
      await pause(delay);
    }
  }
}

function reportClientMismatch({ actual, expected }: Mismatch): void {
  console.log(`
  ${CLIENT_PACKAGE_NAME.padEnd(30)} ${red(`✗ ${actual ?? "(absent)"} (expected ${expected})`)}

${red("Version mismatch detected!")}

The client library mirrors the SDK's ACP provider registry, from which Tavrel renders the ACP
picker, while the adapter is launched by the agent server ${expected}. A skew ships a
picker that offers models and launch commands which the agent server does not implement.

To fix, update one of the following:
  1. Pin ${CLIENT_PACKAGE_NAME} to ${expected} in package.json
  2. Update versions.agentServer in config/defaults.json
`);
}

function reportMismatches(release: string, expected: string, mismatches: Mismatch[]): void {
  console.log(`${red("Version mismatch detected!")}

The released ${release} uses different SDK versions than expected for that automation release.

Mismatched packages:
${mismatches.map(({ package: name, actual }) => `  - ${name}: ${actual} (expected ${expected})`).join("\n")}

To fix, update one of the following:
  1. Release a new version of ${AUTOMATION_PACKAGE_NAME} with SDK dependencies pinned to ${expected}
  2. Update versions.automation in config/defaults.json to a newer release
`);
}

/** Compares and prints; true when the versions agree. */
async function check(sdk: Sourced, automation: Sourced, asksForLatest: boolean): Promise<boolean> {
  const expected = sdk.version;
  const release = `${AUTOMATION_PACKAGE_NAME}==${automation.version}`;
  console.log(`\n${cyan("SDK Version Sync Check")}\n${"─".repeat(50)}\n`);
  console.log(`Expected automation SDK version: ${green(expected)} (from ${sdk.label})`);

  const clientMismatch = findClientPinMismatch(readClientPin(), expected);
  if (clientMismatch) {
    reportClientMismatch(clientMismatch);
    return false;
  }
  const client = green(`${CLIENT_PACKAGE_NAME}@${expected}`);
  console.log(`Client registry pin: ${client} (matches versions.agentServer)`);
  console.log(`Automation package: ${cyan(release)} (from ${automation.label})`);

  if (asksForLatest) {
    console.log("\nChecking latest SDK versions on PyPI:");
    for (const name of SDK_PACKAGES) {
      const latest = await fetchLatestVersion(name);
      const paint = versionsEqual(latest, expected) ? green : yellow;
      console.log(`  ${name.padEnd(25)} ${latest ? paint(latest) : dim("(not found on PyPI)")}`);
    }
  }

  console.log("");
  const versions = parseSdkVersionsFromRequiresDist(
    await fetchDependencies(AUTOMATION_PACKAGE_NAME, automation.version),
  );
  console.log(`Checking ${release} SDK dependencies:\n`);
  const mismatches: Mismatch[] = [];
  for (const name of SDK_PACKAGES) {
    const actual = versions[name];
    let verdict = dim("- not a direct dependency");
    if (actual && versionsEqual(actual, expected)) {
      verdict = green(`✓ ${actual}`);
    } else if (actual) {
      verdict = red(`✗ ${actual} (expected ${expected})`);
      mismatches.push({ package: name, expected, actual });
    }
    console.log(`  ${name.padEnd(25)} ${verdict}`);
  }
  console.log("");

  if (Object.keys(versions).length === 0) {
    console.log(yellow(`Warning: No SDK packages found in ${release} dependencies`));
    console.log("This might indicate a parsing issue or the package is not yet published.\n");
    return false;
  }
  if (mismatches.length > 0) {
    reportMismatches(release, expected, mismatches);
    return false;
  }
  console.log(`${green("All SDK versions are in sync!")}\n`);
  return true;
}

function readPinnedVersions(): { agentServer: string; automation: string } {
  try {
    const { versions } = readJson("config/defaults.json");
    if (!versions?.agentServer) throw new Error("missing required field: versions.agentServer");
    return versions;
  } catch (error) {
    console.error(red(`Failed to load config/defaults.json: ${messageOf(error)}`));
    console.error("Ensure the file exists and contains valid JSON with required fields.");
    process.exit(1);
  }
}

function readFlags() {
  try {
    return parseArgs({
      options: { "check-pypi": { type: "boolean" }, help: { type: "boolean", short: "h" } },
    }).values;
  } catch (error) {
    console.error(red(`Error: ${messageOf(error)}`));
    process.exit(1);
  }
}

async function main(): Promise<void> {
  const flags = readFlags();
  if (flags.help) {
    console.log(HELP);
    return;
  }
  const { agentServer, automation } = readPinnedVersions();
  try {
    const isInSync = await check(
      readVersion("EXPECTED_SDK_VERSION", "agentServer", agentServer),
      readVersion("AUTOMATION_PACKAGE_VERSION", "automation", automation),
      flags["check-pypi"] ?? false,
    );
    process.exitCode = isInSync ? 0 : 1;
  } catch (error) {
    console.error(red(`Error: ${messageOf(error)}`));
    process.exitCode = 1;
  }
}

if (isStartedProgram(import.meta.filename)) await main();
