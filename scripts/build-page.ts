import { spawnSync } from "node:child_process";
import {
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { dirname, join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { isProcessIdInUse } from "./dev-process-utils.ts";

const root = resolve(import.meta.dirname, "..");
/** Lies beside a page with settings of one stack. Each build begins with an empty folder. */
const stackMark = join(root, "build", ".stack");
const lock = join(root, "node_modules/.cache/page-build.lock");

const sources = [
  "src",
  "platform/agent-server-client",
  "platform/extensions",
  "config",
  "package-lock.json",
  "react-router.config.ts",
  "scripts/compress-site.ts",
  "vite.config.ts",
];

function newestChange(path: string): number {
  const stats = statSync(path, { throwIfNoEntry: false });
  if (!stats) return 0;
  if (!stats.isDirectory()) return stats.mtimeMs;
  return readdirSync(path, { withFileTypes: true })
    .filter((entry) => entry.name !== "node_modules" && entry.name !== "declaration.ts")
    .reduce((newest, entry) => Math.max(newest, newestChange(join(path, entry.name))), 0);
}

function isStale(): boolean {
  if (existsSync(stackMark)) return true;
  const builtAt = newestChange(join(root, "build", "index.html"));
  return builtAt <= Math.max(...sources.map((source) => newestChange(join(root, source))));
}

/** A build that was killed leaves its lock behind. */
function removeAbandonedLock(): void {
  try {
    if (!isProcessIdInUse(Number(readFileSync(lock, "utf8")))) rmSync(lock);
  } catch {
    // Given back in this moment.
  }
}

/** Two builds at once would take each other's files away. */
function takeLock(): boolean {
  mkdirSync(dirname(lock), { recursive: true });
  const own = `${lock}.${process.pid}`;
  writeFileSync(own, String(process.pid));
  try {
    linkSync(own, lock);
    return true;
  } catch {
    removeAbandonedLock();
    return false;
  } finally {
    rmSync(own);
  }
}

/** Runs a build while no other does. */
async function withLock(build: () => Promise<void> | void): Promise<void> {
  while (!takeLock()) await pause(200);
  try {
    await build();
  } finally {
    rmSync(lock, { force: true });
  }
}

/** Runs a build whose page has settings of one stack, and is no good for others. */
export function buildPageForStack(build: () => Promise<void>): Promise<void> {
  return withLock(async () => {
    await build();
    if (existsSync(dirname(stackMark))) writeFileSync(stackMark, "");
  });
}

function buildPage(): void {
  console.log("Building the page...");
  const build = spawnSync("npm", ["run", "--silent", "build:app"], {
    cwd: root,
    encoding: "utf8",
    // Test runners set it to "test", and React would come with its aids for developers.
    env: { ...process.env, NODE_ENV: "production" },
    shell: process.platform === "win32",
  });
  // Ctrl+C ends the build as well, and that is no failure to tell of.
  if (build.signal === "SIGINT") process.exit(130);
  if (build.status !== 0) {
    throw new Error(`The page could not be built:\n${build.stdout}${build.stderr}`);
  }
}

/** Builds the page into `build/` when a source is newer than the last build. */
export async function buildPageWhenStale(): Promise<void> {
  if (!isStale()) return;
  await withLock(() => {
    // Another one may just have done it.
    if (isStale()) buildPage();
  });
}
