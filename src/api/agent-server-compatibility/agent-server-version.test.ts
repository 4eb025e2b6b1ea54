/*
 * Runs the version comparison over a table of pairs covering order, prefixes, prereleases and
 * unreadable text.
 */
import { expect, test } from "vitest";
import { compareAgentServerVersions } from "./agent-server-version.ts";

// 1.70.2 beats 1.64.9 because the minor numbers settle it before the patch counts.
test.each([
  ["1.64.0", "1.64.0", 0],
  [" v1.64.0+build-7 ", "1.64.0", 0],
  ["1.70.2", "1.64.9", 1],
  ["1.9.0", "1.64.0", -1],
  ["1.64.0-rc1", "1.64.0", -1],
  ["1.64.0", "1.64.0-rc1", 1],
  ["1.64.0-alpha", "1.64.0-beta-2", -1],
  ["1.64", "1.64.0", null],
  ["V1.64.0", "1.64.0", null],
  ["1.x.0", "1.64.0", null],
])("%s against %s: %s", (actual, required, result) => {
  expect(compareAgentServerVersions(actual, required)).toBe(result);
});
