// @vitest-environment jsdom
import { expect, test } from "vitest";
import { getConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { useFilesTabStore } from "./files-tab-store.ts";

const { setSelectedPath, closeOpenPath, hydrateForConversation } = useFilesTabStore.getState();
const open = () => {
  const { openPaths, selectedPath } = useFilesTabStore.getState();
  return [openPaths.join(""), selectedPath];
};

test("a closed file gives its selection to its neighbour, and each change is remembered", () => {
  // A remembered selection that isn't among the open paths becomes null.
  hydrateForConversation("x", ["a", "b", "c"], "gone");
  expect(open()).toEqual(["abc", null]);
  setSelectedPath("b", "x");
  // With "b" gone from index 1, "c" has moved there and is selected. Closing "c", the last one,
  // falls back to the new last, "a".
  closeOpenPath("b");
  expect(open()).toEqual(["ac", "c"]);
  closeOpenPath("c");
  expect(open()).toEqual(["a", "a"]);
  setSelectedPath("d", "x");
  // "a" isn't selected here, so "d" stays so.
  closeOpenPath("a");
  expect(open()).toEqual(["d", "d"]);
  setSelectedPath(null, "x");
  expect(open()).toEqual(["d", null]);
  expect(getConversationState("x")).toMatchObject({
    filesTabOpenPaths: ["d"],
    filesTabSelectedPath: null,
  });

  // Another conversation begins with an empty list, and what is stored for "x" stays.
  setSelectedPath("y", "other");
  expect(open()).toEqual(["y", "y"]);
  expect(getConversationState("x").filesTabOpenPaths).toEqual(["d"]);
});
