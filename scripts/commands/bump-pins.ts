import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { isStartedProgram } from "../node-program.ts";
import { requestFailureOf } from "../stack/errors.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { replaceFile } from "./replace-file.ts";
import { refuseArguments, runCommand } from "./run-command.ts";

/** Writes the releases of the servers and packages that we run into every file that names them. */

type Pins = { sdk: string; automation: string; extensions: string };

const DEPENDENCY_FIELDS = [
  "dependencies",
  "optionalDependencies",
  "peerDependencies",
  "peerDependenciesMeta",
] as const;
type DependencyFields = { [Field in (typeof DEPENDENCY_FIELDS)[number]]?: Record<string, unknown> };

/** What a package registry tells of one release. */
export type ReleaseManifest = DependencyFields & {
  version: string;
  dist: { tarball: string; integrity: string };
};

type LockedPackage = DependencyFields & {
  version?: string;
  resolved?: string;
  integrity?: string;
  link?: boolean;
};
type Lock = { packages: Record<string, LockedPackage> };

const CLIENT = "@velquin/agent-server-client";
const EXTENSIONS = "@velquin/extensions";
const DEFAULTS_FILE = "config/defaults.json";
const LOCK_FILE = "package-lock.json";

/** Every other file that names the agent server's release, as an example or an expected value. */
export const EXAMPLE_FILES = [
  "platform/automation-backend/src/main.test.ts",
  "platform/automation-backend/src/routes/service-routes.ts",
  "scripts/dev-with-automation.test.ts",
  "scripts/ingress.test.ts",
  "scripts/stack/launch-commands.test.ts",
  "src/api/agent-server-compatibility/agent-server-info.test.ts",
];

const escape = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&");

export function setPin(text: string, key: string, version: string): string {
  const entry = new RegExp(`("${escape(key)}"\\s*:\\s*")\\d+\\.\\d+\\.\\d+"`, "g");
  const found = text.match(entry)?.length ?? 0;
  if (found !== 1) throw new Error(`expected one "${key}": "X.Y.Z" pin, found ${found}`);
  return text.replace(entry, (_, start: string) => `${start}${version}"`);
}

export function replaceVersion(text: string, from: string, to: string): string {
  return text.replace(new RegExp(`(?<![\\d.])${escape(from)}(?!\\d)`, "g"), () => to);
}

/** The folder of a package of this repository, which the lock file only links to. */
function findLinkedFolder(lock: Lock, name: string): string | null {
  const installed = lock.packages[`node_modules/${name}`];
  return (installed?.link && installed.resolved) || null;
}

function findLocked(lock: Lock, name: string): LockedPackage | undefined {
  return lock.packages[findLinkedFolder(lock, name) ?? `node_modules/${name}`];
}

function sortFields(fields: Record<string, unknown> = {}): [string, unknown][] {
  return Object.entries(fields).sort(([left], [right]) => (left < right ? -1 : 1));
}

const writeLock = (lock: Lock) => `${JSON.stringify(lock, null, 2)}\n`;

function changeLock(
  lockText: string,
  name: string,
  version: string,
  change: (locked: LockedPackage) => void,
): string {
  const lock: Lock = JSON.parse(lockText);
  const requested = lock.packages[""]?.dependencies;
  const locked = findLocked(lock, name);
  if (!requested?.[name] || !locked) throw new Error(`${name} is not a locked direct dependency`);
  change(locked);
  requested[name] = version;
  locked.version = version;
  return writeLock(lock);
}

export function setLockedPackage(
  lockText: string,
  name: string,
  manifest: ReleaseManifest,
): string {
  return changeLock(lockText, name, manifest.version, (locked) => {
    for (const field of DEPENDENCY_FIELDS) {
      if (isDeepStrictEqual(sortFields(locked[field]), sortFields(manifest[field]))) continue;
      throw new Error(
        `${name}@${manifest.version} changes its ${field}, so the lock file needs a real resolution. Bump this pin by hand with the npm version that the repository pins.`,
      );
    }
    // Without an address npm asks whichever registry it is set up for.
    if (locked.resolved !== undefined) locked.resolved = manifest.dist.tarball;
    locked.integrity = manifest.dist.integrity;
  });
}

/** The registry that npm itself would ask. */
function findRegistry(name: string): string {
  const readSetting = (key: string) =>
    execFileSync("npm", ["config", "get", key], {
      cwd: APPLICATION_DIRECTORY,
      encoding: "utf8",
      shell: process.platform === "win32",
    }).trim();
  const ofScope = name.startsWith("@") ? readSetting(`${name.split("/")[0]}:registry`) : "";
  const registry = ofScope && ofScope !== "undefined" ? ofScope : readSetting("registry");
  return registry.replace(/\/+$/, "");
}

export async function fetchManifest(name: string, version: string): Promise<ReleaseManifest> {
  const answer = await fetch(`${findRegistry(name)}/${name}/${version}`).catch((error: unknown) => {
    throw new Error(`the package registry cannot be reached: ${requestFailureOf(error)}`);
  });
  if (!answer.ok) {
    throw new Error(`${name}@${version} is missing from the registry (HTTP ${answer.status})`);
  }
  return (await answer.json()) as ReleaseManifest;
}

/** Nothing is written before everything is known: a pin that is refused leaves all files as they were. */
export async function applyPins(
  root: string,
  pins: Pins,
  getManifest = fetchManifest,
): Promise<string[]> {
  const read = (path: string) => readFileSync(join(root, path), "utf8");
  const texts = new Map<string, string>();

  const defaults = read(DEFAULTS_FILE);
  const current: string = JSON.parse(defaults).versions.agentServer;
  texts.set(
    DEFAULTS_FILE,
    setPin(setPin(defaults, "agentServer", pins.sdk), "automation", pins.automation),
  );
  texts.set(
    "package.json",
    setPin(setPin(read("package.json"), CLIENT, pins.sdk), EXTENSIONS, pins.extensions),
  );
  if (current !== pins.sdk) {
    for (const path of EXAMPLE_FILES) {
      texts.set(path, replaceVersion(read(path), current, pins.sdk));
    }
  }

  let lockText = read(LOCK_FILE);
  for (const [name, version] of [
    [CLIENT, pins.sdk],
    [EXTENSIONS, pins.extensions],
  ] as const) {
    const lock: Lock = JSON.parse(lockText);
    const folder = findLinkedFolder(lock, name);
    if (folder) {
      const path = `${folder}/package.json`;
      texts.set(path, setPin(read(path), "version", version));
    }
    if (findLocked(lock, name)?.version === version) continue;
    lockText = folder
      ? changeLock(lockText, name, version, () => {})
      : setLockedPackage(lockText, name, await getManifest(name, version));
  }

  const lock: Lock = JSON.parse(lockText);
  for (const [folder, version] of [
    ["platform/agent-server", pins.sdk],
    ["platform/automation-backend", pins.automation],
  ] as const) {
    const own = lock.packages[folder];
    if (!own) continue;
    own.version = version;
    const path = `${folder}/package.json`;
    texts.set(path, setPin(read(path), "version", version));
  }
  texts.set(LOCK_FILE, writeLock(lock));

  const changed = [...texts].filter(([path, text]) => text !== read(path));
  // The defaults last: by them a second run sees what an interrupted one has left to do.
  for (const [path, text] of changed.toReversed()) replaceFile(join(root, path), text);
  return changed.map(([path]) => path);
}

function readPins(): Pins {
  const readPin = (name: string) => {
    const version = process.env[name];
    if (version !== undefined && /^\d+\.\d+\.\d+$/.test(version)) return version;
    console.error(`${name} must be X.Y.Z, got ${JSON.stringify(version)}`);
    process.exit(1);
  };
  return {
    sdk: readPin("PIN_SDK"),
    automation: readPin("PIN_AUTOMATION"),
    extensions: readPin("PIN_EXTENSIONS"),
  };
}

if (isStartedProgram(import.meta.filename)) {
  await runCommand("bump-pins", async () => {
    refuseArguments();
    const changed = await applyPins(APPLICATION_DIRECTORY, readPins());
    console.log(
      changed.length > 0 ? `Updated: ${changed.join(", ")}` : "The pins are already in place.",
    );
  });
}
