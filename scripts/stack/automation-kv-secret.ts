import {
  closeSync,
  constants,
  fchmodSync,
  fstatSync,
  lstatSync,
  mkdirSync,
  openSync,
  readFileSync,
  rmSync,
} from "node:fs";
import { join } from "node:path";
import { hasCode } from "./errors.ts";
import type { LauncherConfig } from "./launcher-config.ts";
import { c, logService } from "./launcher-log.ts";
import { createPrivateFileSync, replacePrivateFileSync } from "./private-file.ts";

export const AUTOMATION_KV_SECRET_FILE = "automation-kv-secret.txt";

const ATTEMPTS = 50;
const RETRY_MS = 100;

/** The secret in the file, possibly blank; null when there is no file. */
export function readPinnedKvSecret(path: string): string | null {
  const entry = lstatSync(path, { throwIfNoEntry: false });
  if (!entry) return null;
  if (entry.isSymbolicLink()) {
    throw new Error(`${path} is a symbolic link; refusing to use it`);
  }
  const refuseOthers = (isFile: boolean) => {
    if (!isFile) throw new Error(`${path} is not a regular file`);
  };
  // Looked at before it is opened, since a named pipe would wait for a writer; and again after, in
  // case it was swapped in between.
  refuseOthers(entry.isFile());
  const posixFlags = process.platform === "win32" ? 0 : constants.O_NOFOLLOW | constants.O_NONBLOCK;
  const file = openSync(path, constants.O_RDONLY | posixFlags);
  try {
    const opened = fstatSync(file);
    refuseOthers(opened.isFile());
    if (process.platform !== "win32" && (opened.mode & 0o077) !== 0) fchmodSync(file, 0o600);
    return readFileSync(file, "utf8").replace(/[\r\n]+$/, "");
  } finally {
    closeSync(file);
  }
}

export function createPinnedKvSecret(path: string, key: string): boolean {
  return createPrivateFileSync(path, `${key}\n`);
}

/** Only for the holder of the lock. */
export function replaceBlankPinnedKvSecret(path: string, key: string): void {
  replacePrivateFileSync(path, `${key}\n`);
}

export function tryLockKvSecretPin(lockPath: string): boolean {
  try {
    mkdirSync(lockPath);
    return true;
  } catch (error) {
    if (hasCode(error, "EEXIST")) return false;
    throw error;
  }
}

export function sleepSync(milliseconds: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds);
}

/**
 * The secret that encrypts the automation backend's stored state. The first launch pins its session
 * key; every later one, and every launch at the same moment, gets that value, since another one
 * would make the existing state unreadable.
 */
export function resolveAutomationKvSecret(
  { stateDir, sessionApiKey }: Pick<LauncherConfig, "stateDir" | "sessionApiKey">,
  env: NodeJS.ProcessEnv = process.env,
): string {
  if (env.AUTOMATION_KV_SECRET) return env.AUTOMATION_KV_SECRET;
  const path = join(stateDir, AUTOMATION_KV_SECRET_FILE);
  const lockPath = `${path}.lock`;
  const pinned = () => {
    logService("automation", `Pinned AUTOMATION_KV_SECRET in ${path}`, c.dim);
    return sessionApiKey;
  };
  mkdirSync(stateDir, { recursive: true });
  let hasLock = false;
  try {
    for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
      const secret = readPinnedKvSecret(path);
      if (secret?.trim()) return secret;
      if (secret === null) {
        if (createPinnedKvSecret(path, sessionApiKey)) return pinned();
      } else if (hasLock) {
        replaceBlankPinnedKvSecret(path, sessionApiKey);
        return pinned();
      } else {
        // The pin is read once more under the lock: its last holder may just have filled it.
        hasLock = tryLockKvSecretPin(lockPath);
        if (!hasLock) sleepSync(RETRY_MS);
      }
    }
  } finally {
    if (hasLock) rmSync(lockPath, { recursive: true, force: true });
  }
  throw new Error(
    `Could not pin AUTOMATION_KV_SECRET in ${path} (if no other launch is running, remove ${lockPath})`,
  );
}
