/*
 * Checks that flags are read and changed by their exact text, and which notes can be parsed.
 */
import { expect, test } from "vitest";
import {
  conversationTagFlagPatch,
  hasConversationTagFlag,
  parseResolveNote,
  withConversationTagFlags,
} from "./conversation-tag-flags.ts";

test("a flag is the text that says true, and clearing it removes it", () => {
  const tags = { pinned: "true", archived: "True", project: "p" };
  expect(hasConversationTagFlag(tags, "pinned")).toBe(true);
  expect(hasConversationTagFlag(tags, "archived")).toBe(false);
  const change = { pinned: false, archived: true };
  // "pinned" goes instead of turning into "false", while "True" is replaced by the exact text.
  expect(withConversationTagFlags(tags, change)).toEqual({ archived: "true", project: "p" });
  expect(conversationTagFlagPatch(change)).toEqual({ pinned: null, archived: "true" });
  expect(tags.pinned).toBe("true");
});

// 0.873 becomes 87 percent. A source other than "critic" counts as "judge"; a share above 1, a
// missing source or a second space gives null.
test.each([
  [" agent ", { source: "agent" }],
  ["0.873 critic", { source: "critic", percent: 87 }],
  ["1 judge", { source: "judge", percent: 100 }],
  ["0.5 reviewer", { source: "judge", percent: 50 }],
  ["1.5 critic", null],
  ["0.5", null],
  ["0.5  critic", null],
  [undefined, null],
])("the note %j", (text, note) => {
  expect(parseResolveNote(text)).toEqual(note);
});
