/*
 * Checks the counted suffixes and the cut to 64 characters: 59 + 5, then 57 + 7.
 */
import { expect, test } from "vitest";
import { findCopyName } from "./find-copy-name.ts";

test.each([
  ["mine", [], "mine-copy"],
  ["mine", ["mine-copy", "mine-copy-1"], "mine-copy-2"],
  ["x".repeat(64), [], `${"x".repeat(59)}-copy`],
  ["x".repeat(64), [`${"x".repeat(59)}-copy`], `${"x".repeat(57)}-copy-1`],
])("a copy of %s beside %j", (name, taken, copyName) => {
  expect(findCopyName(name, taken)).toBe(copyName);
});
