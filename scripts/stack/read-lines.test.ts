/*
 * Feeds readLines a stream cut at awkward places and compares the lines it hands over.
 */
import { PassThrough } from "node:stream";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import { readLines } from "./read-lines.ts";

test("lines arrive whole however the output is cut, and a progress display arrives at once", async () => {
  const output = new PassThrough();
  const lines: string[] = [];
  readLines(output, (line) => lines.push(line));
  const [start, end] = [Buffer.from('one\n\n{"message":"gr'), Buffer.from('ün"}\r\n  \n')];
  // The cut falls between the two UTF-8 bytes of "ü".
  output.write(Buffer.concat([start, end.subarray(0, 1)]));
  output.write(end.subarray(1));
  output.write("Downloading 10 %");
  // Longer than the 100 ms after which an unfinished line is handed over.
  await pause(200);
  expect(lines).toEqual(["one", '{"message":"grün"}', "", "Downloading 10 %"]);
  output.end("last");
  await pause(20);
  expect(lines.at(-1)).toBe("last");
});
