// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import {
  clearConfirmedDraft,
  consumePendingTaskDraft,
  DEFAULT_CONVERSATION_STATE,
  getConversationDraftRevision,
  getConversationState,
  markConversationDraftEdited,
  setConversationState,
  setPendingTaskDraft,
} from "./conversation-local-storage.ts";

// Most tests share the id "c", and one expects a storage with nothing in it.
beforeEach(() => localStorage.clear());

/**
 * Goes past setConversationState, so that the cleaning on reading gets the raw value. The key has
 * to match getConversationStateKey("c").
 */
const store = (state: unknown) =>
  localStorage.setItem("conversation-state-c", JSON.stringify(state));

// A bad value mostly costs its own field alone: a text in filesTabOpenPaths leaves that one at its
// default. A text in unpinnedTabs throws, though, and takes the valid selectedTab "usage" of the
// same row with it.
test.each([
  [{ selectedTab: "changes" }, { selectedTab: "commits" }],
  [{ selectedTab: "vscode" }, {}],
  [{ selectedTab: null, unpinnedTabs: null }, {}],
  [{ unpinnedTabs: ["changes", "editor", "usage", "new"] }, { unpinnedTabs: ["usage", "new"] }],
  [{ unpinnedOverviewGitParts: ["branch", "x"] }, { unpinnedOverviewGitParts: ["branch"] }],
  [{ filesTabOpenPaths: ["a.ts", "", 3] }, { filesTabOpenPaths: ["a.ts"] }],
  [{ filesTabOpenPaths: "a.ts", rightPanelShown: 1, filesTabContentViewMode: "x" }, {}],
  [{ unpinnedTabs: "usage", selectedTab: "usage" }, {}],
  ["no state", {}],
])("%j reads back as the defaults with %j", (stored, expected) => {
  store(stored);
  expect(getConversationState("c")).toEqual({ ...DEFAULT_CONVERSATION_STATE, ...expected });
});

test("a conversation that is still being started leaves nothing behind", () => {
  setConversationState("task-1", { selectedTab: "usage" });
  // The very same object comes back, since a task id is turned away before the storage is read.
  expect(getConversationState("task-1")).toBe(DEFAULT_CONVERSATION_STATE);
  expect(localStorage).toHaveLength(0);
});

test("a late save of a draft gives way to a newer edit, with all that it carries", () => {
  const older = markConversationDraftEdited("c");
  const newer = markConversationDraftEdited("c");
  setConversationState("c", { draftMessage: "new" }, newer);
  // The outdated draft stops the whole update, so selectedTab stays "files" too.
  setConversationState("c", { draftMessage: "old", selectedTab: "usage" }, older);
  expect(getConversationState("c")).toMatchObject({ draftMessage: "new", selectedTab: "files" });

  // An update without a revision makes a new one, which leaves even `newer` outdated for the next
  // save.
  setConversationState("c", { draftMessage: null });
  setConversationState("c", { draftMessage: "new" }, newer);
  expect(getConversationState("c").draftMessage).toBeNull();
});

test("an arrived message clears its draft, and no other", () => {
  setConversationState("c", { draftMessage: "Hello" });
  const draftRevision = getConversationDraftRevision("c");
  // The first call lacks a revision; the second has the right one, but another text.
  clearConfirmedDraft("c", { text: "Hello", draftRevision: null });
  clearConfirmedDraft("c", { text: "Other", draftRevision });
  expect(getConversationState("c").draftMessage).toBe("Hello");

  // The sent text is trimmed before it is compared, so " Hello\n" matches "Hello".
  clearConfirmedDraft("c", { text: " Hello\n", draftRevision });
  expect(getConversationState("c").draftMessage).toBeNull();

  // The same text typed again has a new revision, so the old confirmation leaves it alone.
  setConversationState("c", { draftMessage: "Hello" });
  clearConfirmedDraft("c", { text: "Hello", draftRevision });
  expect(getConversationState("c").draftMessage).toBe("Hello");
});

test("the draft of a start task is handed over once", () => {
  setPendingTaskDraft("t", "Hello");
  expect([consumePendingTaskDraft("t"), consumePendingTaskDraft("t")]).toEqual(["Hello", null]);
});
