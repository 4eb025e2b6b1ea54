/*
 * Checks which tags are listed, in what order, and how a folder becomes a tag.
 */
import { expect, test } from "vitest";
import {
  buildWorkspaceTags,
  getConversationTagEntries,
  getEditableConversationTagEntries,
} from "./conversation-tags.ts";

test("lists the user's own tags, and offers those for editing that are the user's to change", () => {
  // Keys are compared trimmed and in lower case, so " Title " is reserved. An empty value is
  // listed, one of mere spaces isn't.
  const tags = {
    zone: "b",
    Area: "",
    " Title ": "reserved",
    acpserver: "codex",
    blank: "   ",
    resolved: "user",
    Origin: "slack",
    automationsetup: "draft",
  };
  // The two ranked keys lead, spelled as they were stored; the others follow by name.
  const listed = [
    ["automationsetup", "draft"],
    ["Origin", "slack"],
    ["Area", ""],
    ["resolved", "user"],
    ["zone", "b"],
  ];
  expect(getConversationTagEntries(tags)).toEqual(listed);
  expect(getEditableConversationTagEntries(tags)).toEqual(
    listed.filter(([key]) => key !== "resolved"),
  );
  expect(getConversationTagEntries(null)).toEqual([]);
});

test("a folder is tagged without what may differ between two spellings of it", () => {
  // Only the slashes at the end go, so the space before them stays.
  expect(buildWorkspaceTags("/home/me/app //")).toEqual({ workspace: "/home/me/app " });
  for (const folder of [undefined, "", "/"]) expect(buildWorkspaceTags(folder)).toEqual({});
});
