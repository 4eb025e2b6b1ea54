/*
 * Checks that only marks at the end are split off, however many, while one within the title stays.
 */
import { expect, test } from "vitest";
import { nameBranch, splitBranchTitle } from "./branch-title.ts";

test("a title is told apart from what marks the branch of a branch", () => {
  const title = "Compare (branch) names";
  expect(splitBranchTitle(title)).toEqual({ original: title, marks: "" });
  expect(splitBranchTitle(nameBranch(nameBranch(title)))).toEqual({
    original: title,
    marks: " (branch) (branch)",
  });
});
