/*
 * Exercises the key files in a fresh temporary directory for each test: creation by several
 * processes at once, keys that exist already, and files that cannot be read or written. Session
 * and secret keys are set side by side, since the same failure replaces the one and stops the
 * start for the other.
 */
import { mkdtemp, readdir, readFile, rm, stat, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import {
  getOrCreatePersistedApiKey,
  getOrCreatePersistedSecretKey,
  resetPersistedSessionApiKeyCache,
} from "./persisted-keys.ts";
import { runAtOnce } from "./run-at-once.ts";

let directory: string;
beforeEach(async () => {
  directory = await mkdtemp(join(tmpdir(), "tavrel-keys-"));
});
afterEach(() => rm(directory, { recursive: true, force: true }));

test("processes that create a key file at the same moment get one key", async () => {
  const file = join(directory, "keys", "api-key.txt");
  const keys = await runAtOnce(
    directory,
    new URL("persisted-keys.ts", import.meta.url),
    `module.getOrCreatePersistedApiKey(${JSON.stringify(file)})`,
  );
  expect(keys[0]).toMatch(/^[\da-f]{64}$/);
  expect(new Set(keys).size).toBe(1);
  expect(await readFile(file, "utf8")).toBe(`${keys[0]}\n`);
  // The mask strips the file type from the mode and leaves the permissions: read and write for the
  // owner only.
  expect((await stat(file)).mode & 0o777).toBe(0o600);
  // No temporary file may stay behind, not even from the processes that lost the race.
  expect(await readdir(join(directory, "keys"))).toEqual(["api-key.txt"]);
});

test("a key written by hand is taken, a blank file is filled", async () => {
  const [written, blank] = [join(directory, "written"), join(directory, "blank")];
  await writeFile(written, "  my-key\n");
  await writeFile(blank, "\n");
  expect(getOrCreatePersistedApiKey(written)).toBe("my-key");
  const key = getOrCreatePersistedApiKey(blank);
  expect(await readFile(blank, "utf8")).toBe(`${key}\n`);
});

test("a session key that cannot be read is replaced, a secret key stops the start", async () => {
  const session = join(directory, "api-key.txt");
  const secret = join(directory, "secret-key.txt");
  // A link to a missing target exists but cannot be read, which is a different case from having no
  // file.
  for (const file of [session, secret]) await symlink(join(directory, "not-mounted"), file);
  const key = getOrCreatePersistedApiKey(session);
  // The link itself was replaced by a file. Its target is still missing, which the next line
  // relies on.
  expect(await readFile(session, "utf8")).toBe(`${key}\n`);
  expect(() => getOrCreatePersistedSecretKey(secret)).toThrow(`${secret} cannot be read`);
  await writeFile(join(directory, "not-mounted"), "old-key");
  // The failed attempt was not remembered, so the key is found once the target is there.
  expect(getOrCreatePersistedSecretKey(secret)).toBe("old-key");
});

test("without a file to write, a session key lives in memory, and there is no secret key", () => {
  // A path below a regular file can be neither read nor created, whatever the user's permissions.
  const file = join(import.meta.filename, "key");
  expect(getOrCreatePersistedApiKey(file)).toMatch(/^[\da-f]{64}$/);
  // Both kinds of key share one cache by path. Without this the next call would return the session
  // key from memory instead of failing.
  resetPersistedSessionApiKeyCache();
  expect(() => getOrCreatePersistedSecretKey(file)).toThrow("ENOTDIR");
});
