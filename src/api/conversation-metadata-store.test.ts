// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import {
  getStoredConversationMetadata,
  mergeStoredConversationMetadata,
  removeStoredConversationMetadata,
  setStoredConversationMetadata,
} from "./conversation-metadata-store.ts";

/**
 * Written out because the store doesn't export its key. If the key changes there, what browsers
 * already hold is no longer found, and the test of unreadable text fails.
 */
const KEY = "velquin-agent-server-conversation-metadata";

beforeEach(() => localStorage.clear());

test("keeps what one writer knows while another adds to it", () => {
  mergeStoredConversationMetadata("a", { plugins: [{ source: "x", ref: null, repo_path: null }] });
  mergeStoredConversationMetadata("a", { active_profile: "fast" });
  // The first merge filled in the three repository fields with null; the second kept the plugins.
  expect(getStoredConversationMetadata("a")).toEqual({
    selected_repository: null,
    selected_branch: null,
    git_provider: null,
    plugins: [{ source: "x", ref: null, repo_path: null }],
    active_profile: "fast",
  });
  // Setting replaces everything, the nulls included.
  setStoredConversationMetadata("a", { selected_workspace: "/app" });
  expect(getStoredConversationMetadata("a")).toEqual({ selected_workspace: "/app" });
  removeStoredConversationMetadata("a");
  // With the last conversation gone the key goes too, instead of holding `{}`.
  expect(localStorage.getItem(KEY)).toBeNull();
});

test("what can't be read counts as nothing, and what can't be written is told", () => {
  // Asked for "0" because an array or a string has an entry of that name: without the check for a
  // record, `["a"]` would answer "a".
  for (const text of ["{", '["a"]', '"text"', "null"]) {
    localStorage.setItem(KEY, text);
    expect(getStoredConversationMetadata("0")).toBeNull();
  }
  setStoredConversationMetadata("b", { selected_branch: "main" });
  expect(JSON.parse(localStorage.getItem(KEY) ?? "")).toEqual({ b: { selected_branch: "main" } });

  // Fills jsdom's 5,000,000 characters but for a few, so 500 more can't fit. The failed write
  // leaves the earlier text in place, and "b" can still be read.
  const room = 5_000_000 - JSON.stringify(localStorage).length;
  localStorage.setItem("other", "x".repeat(room));
  expect(setStoredConversationMetadata("c", { selected_branch: "x".repeat(500) })).toBe(false);
  expect(getStoredConversationMetadata("b")).toEqual({ selected_branch: "main" });
});
