/*
 * Checks how a command line becomes launcher options, mostly with awkward input.
 */
import { expect, test } from "vitest";
import { parseArgs } from "./launcher-arguments.ts";

// A value flag swallows the next word even if that is a flag, hence verbose false.
test.each([
  ["--port 12000 --verbose", { port: 12000, verbose: true }],
  ["--port --verbose", { port: null, verbose: false }],
  ["-p 9000x -p 70000", { port: null }],
  ["--static toString --dynamic -H", { static: true, dynamic: true, host: null }],
  ["-H ::1 --automation-ref main", { host: "::1", automationGitRef: "main" }],
])("%s", (line, expected) => {
  expect(parseArgs(line.split(" "))).toMatchObject(expected);
});
