/*
 * Takes each text through normalizing and then checking, the order in which the form does it.
 */
import { expect, test } from "vitest";
import { normalizeTagInput, validateTag } from "./tag-rules.ts";

/**
 * As many as are allowed: "tag-3" is among them and passes, while "new" would be the eleventh.
 */
const ten = Array.from({ length: 10 }, (_, index) => `tag-${index}`);

test.each([
  [" Nightly  Run ", [], "nightly-run", null],
  ["a--b", [], "a--b", "invalid"],
  ["-a", [], "-a", "invalid"],
  ["größe", [], "größe", "invalid"],
  ["-".repeat(51), [], "-".repeat(51), "too-long"],
  ["tag-3", ten, "tag-3", null],
  ["new", ten, "new", "too-many"],
] as const)("%j beside %j tags", (text, tags, tag, error) => {
  expect(normalizeTagInput(text)).toBe(tag);
  expect(validateTag(tags, tag)).toBe(error);
});
