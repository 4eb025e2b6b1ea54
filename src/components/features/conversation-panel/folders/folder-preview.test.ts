/*
 * Checks getFolderPreview on conversations numbered from 1: collapsed, it must give the ids and
 * the flag of the table's row, and expanded, the whole list with the same flag.
 */
import { expect, test } from "vitest";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getFolderPreview } from "./folder-preview.ts";

// In the first row, 7 takes the fifth place, which would be 5's.
test.each([
  ["the active one is always shown", 8, "7", undefined, "1 2 3 4 7", true],
  ["five need no button", 5, null, undefined, "1 2 3 4 5", false],
  ["later pages don't push in", 5, null, ["1", "2", "3"], "1 2 3", true],
  ["but for the active one", 5, "5", ["1", "2", "3"], "1 2 3 5", true],
])("%s", (_, count, activeConversationId, discovered, shown, isTruncated) => {
  const conversations = Array.from(
    { length: count },
    (_item, index) => ({ id: String(index + 1) }) as AppConversation,
  );
  // A missing list stays undefined, which lets the preview choose from all.
  const options = { activeConversationId, discoveryIds: discovered && new Set(discovered) };
  const preview = getFolderPreview(conversations, { ...options, isExpanded: false });
  expect(preview.conversations.map(({ id }) => id).join(" ")).toBe(shown);
  expect(preview.isTruncated).toBe(isTruncated);
  const whole = getFolderPreview(conversations, { ...options, isExpanded: true });
  expect(whole).toEqual({ conversations, isTruncated });
});
