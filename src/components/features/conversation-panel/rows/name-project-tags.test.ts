/*
 * Checks that a project tag shows the project's name, keeps an unknown id, and goes together with
 * "resolved" where projects are off.
 */
import { expect, test } from "vitest";
import { nameProjectTags } from "./name-project-tags.ts";

/**
 * Keyed by compact id: the first row's AA-11 finds it only after compactId has made aa11 of it.
 */
const names = new Map([["aa11", "Release"]]);

test.each([
  ["its project's name", [["project", "AA-11"]], true, [["project", "Release"]]],
  ["the id of a project that is gone", [["project", "bb22"]], true, [["project", "bb22"]]],
  [
    "nothing of projects that are off",
    [
      ["project", "aa11"],
      ["resolved", "user"],
      ["env", "x"],
    ],
    false,
    [["env", "x"]],
  ],
  [
    "the user's own tag, whatever it is called",
    [["resolved", "yes"]],
    false,
    [["resolved", "yes"]],
  ],
] as const)("a conversation's chips tell %s", (_what, entries, enabled, shown) => {
  expect(nameProjectTags(entries, { names, enabled })).toEqual(shown);
});
