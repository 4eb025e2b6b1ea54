/*
 * Checks the rules for a single tag, then the two steps of saving an edit: the merge with what the
 * editor doesn't show, and the laying of the difference over newer tags.
 */
import { expect, test } from "vitest";
import { findTagError } from "./find-tag-error.ts";
import { applyTagEdit, mergeEditedTags } from "./merge-edited-tags.ts";

test.each([
  ["", "INVALID"],
  ["Name", "INVALID"],
  ["my tag", "INVALID"],
  ["my_tag", "INVALID"],
  ["pinned", "RESERVED"],
  ["project", "RESERVED"],
  ["resolved", "RESERVED"],
  ["taken", "DUPLICATE"],
  ["free", null],
])("the tag name %j", (key, fault) => {
  // The list holds just one other tag, so "taken" is a duplicate; a null fault stays null through
  // the &&.
  const error = findTagError([key, ""], [["taken", "1"]]);
  expect(error).toBe(fault && `CONVERSATION$TAG_KEY_${fault}`);
});

test("a tag's value has at most 256 characters", () => {
  expect(findTagError(["free", "x".repeat(256)], [])).toBe(null);
  expect(findTagError(["free", "x".repeat(257)], [])).toBe("CONVERSATION$TAG_VALUE_INVALID");
});

test("an edit changes the tags that the editor shows, and only those that the user changed", () => {
  const before = { workspace: "/w", turn: "agent", project: "p", gone: "1", same: "1", own: "1" };
  // Although unseen in the editor, workspace is kept, while turn and project are left out.
  const after = mergeEditedTags(before, [
    ["same", "1"],
    ["own", "2"],
    ["added", ""],
  ]);
  expect(after).toEqual({ workspace: "/w", same: "1", own: "2", added: "" });

  const current = {
    workspace: "/moved",
    turn: "user",
    project: "p",
    gone: "1",
    own: "1",
    theirs: "1",
  };
  // The edit dropped "gone", so it goes; "same" was untouched, so its removal elsewhere stands.
  expect(applyTagEdit(before, after, current)).toEqual({
    workspace: "/moved",
    turn: "user",
    project: "p",
    own: "2",
    theirs: "1",
    added: "",
  });
});
