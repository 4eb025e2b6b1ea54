/*
 * Tests the pinning of the automation secret on real files, in a new temporary directory for each
 * test. Covered are launches that compete for the pin, the clean-up of its content and mode, and
 * the refusal of other kinds of entries.
 */
import { execFileSync } from "node:child_process";
import { chmod, mkdir, mkdtemp, readdir, rm, stat, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { AUTOMATION_KV_SECRET_FILE, readPinnedKvSecret } from "./automation-kv-secret.ts";
import { runAtOnce } from "./run-at-once.ts";

let home: string;
let stateDir: string;
let pin: string;
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "tavrel-pin-"));
  stateDir = join(home, "state");
  await mkdir(stateDir);
  pin = join(stateDir, AUTOMATION_KV_SECRET_FILE);
});
afterEach(() => rm(home, { recursive: true, force: true }));

// The two cases take different ways: without a file the launches compete to create it, while a
// lone line end reads as blank and has to be replaced under the lock.
test.each([
  ["no pin", null],
  ["a blank pin", "\n"],
])("launches at the same moment agree on one secret: %s", async (_, content) => {
  if (content !== null) await writeFile(pin, content);
  const secrets = await runAtOnce(
    home,
    new URL("automation-kv-secret.ts", import.meta.url),
    `module.resolveAutomationKvSecret(
      { stateDir: ${JSON.stringify(stateDir)}, sessionApiKey: "session-" + process.pid },
      {},
    )`,
  );
  expect(secrets[0]).toMatch(/^session-\d+$/);
  // Each launch offers a key made from its own process id, so a single value shows that the others
  // took over the winner's.
  expect(new Set(secrets).size).toBe(1);
  expect(readPinnedKvSecret(pin)).toBe(secrets[0]);
  // The lock directory must be gone as well, or it would be listed here.
  expect(await readdir(stateDir)).toEqual([AUTOMATION_KV_SECRET_FILE]);
});

test("a pin keeps its value without line ends and becomes private", async () => {
  await writeFile(pin, "secret\r\n");
  await chmod(pin, 0o644);
  // Reading is also what narrows the mode from 0644 to 0600, as the next check shows.
  expect(readPinnedKvSecret(pin)).toBe("secret");
  expect((await stat(pin)).mode & 0o777).toBe(0o600);
});

test("only a regular file is a pin", async () => {
  const [link, pipe, folder] = ["link", "pipe", "folder"].map((name) => join(stateDir, name)) as [
    string,
    string,
    string,
  ];
  // The target does not matter, since the link itself is examined and refused before anything is
  // opened.
  await symlink("/etc/hostname", link);
  execFileSync("mkfifo", [pipe]);
  await mkdir(folder);
  expect(() => readPinnedKvSecret(link)).toThrow("is a symbolic link; refusing to use it");
  expect(() => readPinnedKvSecret(pipe)).toThrow("is not a regular file");
  expect(() => readPinnedKvSecret(folder)).toThrow("is not a regular file");
});
