/*
 * Checks when a lock file found in place may be taken over, and that the work under it never
 * overlaps. The single-process tests plant a lock by hand and look at the outcome and at what is
 * left in the folder. The last one lets several processes compete for one abandoned lock.
 */
import { spawnSync } from "node:child_process";
import { mkdir, readdir, readFile, utimes, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { messageOf } from "../../stack/errors.ts";
import { runAtOnce } from "../../stack/run-at-once.ts";
import { folderForTest } from "./folder-for-test.ts";
import { withLockFile } from "./lock-file.ts";

const OPTIONS = { staleMs: 60_000, waitMs: 200, busyMessage: "Somebody is at work." };

/**
 * `spawnSync` returns after the child has ended, so this id belongs to no running process.
 */
const deadProcess = spawnSync("true").pid;

/** What a process on this machine would write. */
async function ownRecord(folder: string): Promise<object> {
  // Reads the lock while holding it, since it is removed when the work ends. The tests thus get a
  // record with this machine's real host and namespace.
  const path = join(folder, "own");
  const text = await withLockFile(path, () => readFile(path, "utf8"), OPTIONS);
  return JSON.parse(text) as object;
}

// A dead process id counts only on the same host; elsewhere age decides, and 61,000 ms is just
// over the limit of 60,000.
test.each([
  ["of a living process", { pid: process.pid }, 0, OPTIONS.busyMessage],
  ["of a dead process", { pid: deadProcess }, 0, "taken"],
  ["of another machine", { pid: deadProcess, host: "elsewhere" }, 0, OPTIONS.busyMessage],
  ["that is too old", { pid: deadProcess, host: "elsewhere" }, 61_000, "taken"],
])("a lock %s", async (_, owner, age, outcome) => {
  const folder = await folderForTest();
  const path = join(folder, "lock");
  await writeFile(path, JSON.stringify({ ...(await ownRecord(folder)), ...owner }));
  const then = new Date(Date.now() - age);
  await utimes(path, then, then);
  expect(await withLockFile(path, async () => "taken", OPTIONS).catch(messageOf)).toBe(outcome);
  // A lock that was taken is gone after the work, while a respected one must still be there.
  expect(await readdir(folder)).toHaveLength(outcome === "taken" ? 0 : 1);
});

test("a lock that can't be read is waited for, and named", async () => {
  const path = join(await folderForTest(), "lock");
  // A directory in the lock's place makes every read fail, so the wait runs its 200 ms and then
  // ends with the read error instead of the busy message.
  await mkdir(path);
  await expect(withLockFile(path, async () => {}, OPTIONS)).rejects.toThrow("EISDIR");
});

test("processes that find the same abandoned lock work one after the other", async () => {
  const folder = await folderForTest();
  const path = join(folder, "lock");
  const counter = join(folder, "counter");
  await writeFile(counter, "0");
  const abandoned = { ...(await ownRecord(folder)), pid: deadProcess };
  await writeFile(path, JSON.stringify(abandoned));
  const outputs = await runAtOnce(
    folder,
    new URL("lock-file.ts", import.meta.url),
    `await (async () => {
      const { readFile, writeFile } = await import("node:fs/promises");
      const counter = ${JSON.stringify(counter)};
      const count = async () => writeFile(counter, String(Number(await readFile(counter)) + 1));
      const options = { staleMs: 60_000, waitMs: 60_000 };
      for (let i = 0; i < 50; i += 1) {
        await module.withLockFile(${JSON.stringify(path)}, count, options);
      }
      return "done";
    })()`,
  );
  expect(outputs).toEqual(Array(6).fill("done"));
  // Six processes add 1 fifty times each, 6 × 50 = 300. Two overlapping turns would read the same
  // number and lose a count.
  expect(await readFile(counter, "utf8")).toBe("300");
  // Neither the lock nor its `.break` companion may remain.
  expect(await readdir(folder)).toEqual(["counter"]);
});
