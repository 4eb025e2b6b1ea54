import { randomUUID } from "node:crypto";
import { readlinkSync } from "node:fs";
import { mkdir, readFile, rm, stat } from "node:fs/promises";
import { hostname } from "node:os";
import { dirname } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { hasCode } from "../../stack/errors.ts";
import { createPrivateFile } from "../../stack/private-file.ts";

const POLL_MS = 25;
const BREAKING_MS = 10_000;

export type LockOptions = {
  /** Nobody holds the lock for longer: an older one is abandoned. */
  staleMs: number;
  waitMs: number;
  /** What whoever has waited in vain is told. */
  busyMessage: string;
};

/** Process ids mean something only within one machine and, on Linux, one container. */
const SURROUNDINGS = { host: hostname(), ns: readNamespace() };

function readNamespace(): string | null {
  try {
    return readlinkSync("/proc/self/ns/pid");
  } catch {
    return null;
  }
}

/** No two are equal, so that a lock can be told from a later one of the same process. */
function createOwnerRecord(): string {
  return JSON.stringify({ pid: process.pid, ...SURROUNDINGS, nonce: randomUUID() });
}

/** True only when it is certain. */
function isOwnerGone(record: string): boolean {
  try {
    const owner = JSON.parse(record) as ({ pid?: number } & Partial<typeof SURROUNDINGS>) | null;
    if (!owner?.pid || owner.host !== SURROUNDINGS.host || owner.ns !== SURROUNDINGS.ns) {
      return false;
    }
    process.kill(owner.pid, 0);
    return false;
  } catch (error) {
    return hasCode(error, "ESRCH");
  }
}

/** Null when there is none. */
async function ifThere<Result>(reading: Promise<Result>): Promise<Result | null> {
  try {
    return await reading;
  } catch (error) {
    if (hasCode(error, "ENOENT")) return null;
    throw error;
  }
}

async function isOlderThan(path: string, age: number): Promise<boolean> {
  const found = await ifThere(stat(path));
  return found !== null && Date.now() - found.mtimeMs > age;
}

/** A lock that somebody else has taken meanwhile stays. */
async function removeIfStill(path: string, record: string): Promise<void> {
  if ((await ifThere(readFile(path, "utf8"))) === record) await rm(path, { force: true });
}

/**
 * Removes an abandoned lock. Of several processes that find it one does so, else the second would
 * remove the lock that the first has taken since.
 */
async function breakLock(path: string, record: string): Promise<void> {
  const breaking = `${path}.break`;
  if (!(await createPrivateFile(breaking, createOwnerRecord()))) {
    if (await isOlderThan(breaking, BREAKING_MS)) await rm(breaking, { force: true });
    return;
  }
  try {
    await removeIfStill(path, record);
  } finally {
    await rm(breaking, { force: true });
  }
}

async function takeLock(path: string, record: string, staleMs: number): Promise<boolean> {
  let holder: string | null;
  try {
    holder = await ifThere(readFile(path, "utf8"));
  } catch {
    // It may be another user's, and alive.
    return false;
  }
  if (holder !== null) {
    if (!isOwnerGone(holder) && !(await isOlderThan(path, staleMs))) return false;
    await breakLock(path, holder);
  }
  return createPrivateFile(path, record);
}

/** Does some work while no other process, and nobody else in this one, works under the same file. */
export async function withLockFile<Result>(
  path: string,
  work: () => Promise<Result>,
  { staleMs, waitMs, busyMessage }: LockOptions,
): Promise<Result> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  const record = createOwnerRecord();
  const deadline = performance.now() + waitMs;
  while (!(await takeLock(path, record, staleMs))) {
    if (performance.now() > deadline) {
      // One that cannot be read stays until somebody removes it: its own error names it.
      await ifThere(readFile(path));
      throw new Error(busyMessage);
    }
    await sleep(POLL_MS);
  }
  try {
    return await work();
  } finally {
    await removeIfStill(path, record);
  }
}
