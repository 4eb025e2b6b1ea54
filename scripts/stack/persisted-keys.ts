import { randomBytes } from "node:crypto";
import { lstatSync, mkdirSync, readFileSync, rmSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { messageOf } from "./errors.ts";
import { createPrivateFileSync, replacePrivateFileSync } from "./private-file.ts";

// Moving the state directory must not change the keys, so they do not follow it.
const keyDirectory = join(homedir(), ".velquin", "agent-tavrel");
export const DEFAULT_API_KEY_PATH = join(keyDirectory, "api-key.txt");
export const DEFAULT_SECRET_KEY_PATH = join(keyDirectory, "secret-key.txt");

const knownKeys = new Map<string, string>();

export function resetPersistedSessionApiKeyCache(): void {
  knownKeys.clear();
}

export function generateRandomApiKey(): string {
  return randomBytes(32).toString("hex");
}

/**
 * The key in the file; empty when there is no file. A link that leads nowhere fails: its disk may
 * only be away.
 */
function readKey(path: string): string {
  const exists = lstatSync(path, { throwIfNoEntry: false }) !== undefined;
  return exists ? readFileSync(path, "utf8").trim() : "";
}

function createKey(path: string): string {
  const key = generateRandomApiKey();
  mkdirSync(dirname(path), { recursive: true });
  if (createPrivateFileSync(path, `${key}\n`)) return key;
  // Another process was first, or the file is blank.
  const existing = readKey(path);
  if (existing) return existing;
  replacePrivateFileSync(path, `${key}\n`);
  return key;
}

function remember(path: string, resolveKey: () => string): string {
  const key = knownKeys.get(path) ?? resolveKey();
  knownKeys.set(path, key);
  return key;
}

/**
 * The key that the file holds; a new one when there is none yet. Delete the file to rotate it. Only
 * for keys that nothing stored depends on: one that cannot be read is replaced.
 */
export function getOrCreatePersistedApiKey(path: string, label = "API"): string {
  return remember(path, () => {
    let isReadable = true;
    try {
      const key = readKey(path);
      if (key) return key;
    } catch (error) {
      isReadable = false;
      console.warn(
        `Could not read persisted ${label} API key from ${path}: ${messageOf(error)}. Regenerating.`,
      );
    }
    try {
      if (!isReadable) rmSync(path);
      return createKey(path);
    } catch (error) {
      console.warn(
        `Could not persist ${label} API key to ${path}: ${messageOf(error)}. Falling back to in-memory key (will not survive restarts).`,
      );
      return generateRandomApiKey();
    }
  });
}

export function getOrCreatePersistedApiKeyFile(path = DEFAULT_API_KEY_PATH): string {
  return getOrCreatePersistedApiKey(path, "session");
}

/** The same for the key of all stored secrets, which would be lost with it: any failure is thrown. */
export function getOrCreatePersistedSecretKey(path = DEFAULT_SECRET_KEY_PATH): string {
  return remember(path, () => {
    try {
      return readKey(path) || createKey(path);
    } catch (error) {
      throw new Error(
        `The secret key in ${path} cannot be read or created: ${messageOf(error)}. Stored secrets are lost without it, so nothing has been started. Make the file accessible and start again.`,
        { cause: error },
      );
    }
  });
}

/** The key of the whole stack, also for what belongs to it and runs beside it. */
export function resolveSecretKey(env: NodeJS.ProcessEnv = process.env): string {
  return env.VQ_SECRET_KEY || getOrCreatePersistedSecretKey(env.VQ_SECRET_KEY_PATH || undefined);
}

/** For the log: never the key itself. */
export function describeKeySources(env: NodeJS.ProcessEnv = process.env) {
  const describe = (variable: string, path: string) =>
    env[variable] ? `custom (from ${variable})` : `persisted (${path})`;
  return {
    secretKey: describe("VQ_SECRET_KEY", env.VQ_SECRET_KEY_PATH || DEFAULT_SECRET_KEY_PATH),
    sessionApiKey: describe(
      "LOCAL_BACKEND_API_KEY",
      env.VQ_SESSION_API_KEY_PATH || DEFAULT_API_KEY_PATH,
    ),
  };
}

// The names that these had when there was one key only.
export {
  DEFAULT_API_KEY_PATH as DEFAULT_SESSION_API_KEY_PATH,
  getOrCreatePersistedApiKeyFile as getOrCreatePersistedSessionApiKey,
};
