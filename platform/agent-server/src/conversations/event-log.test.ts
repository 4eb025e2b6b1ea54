/*
 * Checks what happens when an event log is opened whose file is cut short, damaged or gone. Each
 * test gets an empty file in a folder of its own, which is removed afterwards.
 */
import { appendFile, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { openEventLog } from "./event-log.ts";

let path: string;
beforeEach(async () => {
  path = join(await mkdtemp(join(tmpdir(), "log-")), "events.jsonl");
  await writeFile(path, "");
});
afterEach(() => rm(join(path, ".."), { recursive: true }));

const CONDENSATION = { kind: "Condensation", source: "environment" } as const;

test("goes on after a line that was cut in the middle of a character", async () => {
  const log = await openEventLog(path);
  const first = log.append({ ...CONDENSATION, id: "first" });
  // With `id` as the first key, seven bytes lead up to its value, so the eighth is the first half
  // of the two-byte "ä".
  const cut = Buffer.from(JSON.stringify({ ...first, id: "ä" })).subarray(0, 8);
  await appendFile(path, cut);

  const again = await openEventLog(path);
  expect(again.events).toEqual([first]);
  const second = again.append(CONDENSATION);
  // Times have to grow strictly, even across a reopening.
  expect(second.timestamp > first.timestamp).toBe(true);
  // The new event must not be glued to the cut rest.
  expect((await openEventLog(path)).events).toEqual([first, second]);
});

test("tells of a damaged history in the words that the page knows", async () => {
  // The broken line is in the middle, so it can't be dropped like a cut end.
  await writeFile(path, '{"id":"1"}\n{"id":\n{"id":"3"}\n');
  const exception = expect.stringMatching(/validation error for Event.*Invalid JSON/);
  await expect(openEventLog(path)).rejects.toMatchObject({ status: 500, answer: { exception } });
  await rm(path);
  const missing = "Missing event file: events.jsonl";
  await expect(openEventLog(path)).rejects.toMatchObject({ answer: { exception: missing } });
});
