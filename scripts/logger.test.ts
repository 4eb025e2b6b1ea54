/*
 * Checks stripAnsi on its own and openDailyLog on real files below a temporary folder. The clock
 * is passed in, so the test can step over midnight without waiting.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openDailyLog, stripAnsi } from "./logger.ts";

let directory: string;
beforeAll(async () => {
  directory = await mkdtemp(join(tmpdir(), "daily-log-"));
});
afterAll(() => rm(directory, { recursive: true }));

test.each([
  ["\u001b[32mok\u001b[0m", "ok"],
  ["\u001b[2Kdone", "done"],
  [8000, "8000"],
])("strips %j to %j", (text, stripped) => {
  expect(stripAnsi(text)).toBe(stripped);
});

test("writes one file a day in local time and keeps a week of them", async () => {
  const logs = join(directory, "logs");
  // Two seconds before midnight on 9 March, as months count from 0. The constructor takes local
  // time, so the expected names do not depend on the time zone.
  let now = new Date(2026, 2, 9, 23, 59, 58).getTime();
  // Opening must create the folder, since the next lines already write into it.
  const write = openDailyLog(logs, () => now);
  await writeFile(join(logs, "agent-tavrel.2026-03-01.log"), "");
  await writeFile(join(logs, "agent-tavrel.2026-03-03.log"), "");
  await writeFile(join(logs, "notes.2026-03-01.log"), "");
  write("warn", "[ingress] \u001b[33mslow\u001b[0m");
  now += 2000;
  write("error", "[ingress] gone");
  const read = (day: string) => readFile(join(logs, `agent-tavrel.${day}.log`), "utf8");
  expect(await read("2026-03-09")).toBe("2026-03-09 23:59:58 [WARN ] [ingress] slow\n");
  expect(await read("2026-03-10")).toBe("2026-03-10 00:00:00 [ERROR] [ingress] gone\n");
  // Seen from the 10th, the 3rd is seven days back and stays, while the 1st goes. The notes are as
  // old but have another name, so they are left alone.
  expect((await readdir(logs)).toSorted()).toEqual([
    "agent-tavrel.2026-03-03.log",
    "agent-tavrel.2026-03-09.log",
    "agent-tavrel.2026-03-10.log",
    "notes.2026-03-01.log",
  ]);
});
