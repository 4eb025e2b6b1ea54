// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test } from "vitest";
import { setConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { useConversationLocalState } from "./use-conversation-local-state.ts";

// Stored states would otherwise carry over from one test to the next.
beforeEach(() => localStorage.clear());
afterEach(cleanup);

const render = (initialProps: string) =>
  renderHook((id: string) => useConversationLocalState(id), { initialProps });

test("follows this window, other windows and the conversation on screen", () => {
  const { result, rerender } = render("a");
  act(() => setConversationState("a", { selectedTab: "usage" }));
  expect(result.current.state.selectedTab).toBe("usage");

  // A window gets no storage event for its own writes, so the event is dispatched by hand to play
  // another window.
  act(() => {
    localStorage.setItem("conversation-state-a", JSON.stringify({ selectedTab: "terminal" }));
    window.dispatchEvent(new StorageEvent("storage", { key: "conversation-state-a" }));
  });
  expect(result.current.state.selectedTab).toBe("terminal");

  // The setter is read from `result.current` after the switch, so it is the one bound to "b".
  rerender("b");
  act(() => result.current.setFilesTabOpenState(["x"], "x"));
  expect(result.current.state).toMatchObject({ selectedTab: "files", filesTabSelectedPath: "x" });
});

test("what is not stored lasts as long as the conversation is on screen", () => {
  const { result, rerender } = render("task-1");
  act(() => result.current.setSelectedTab("usage"));
  // This second change has to merge with the first, not replace it.
  act(() => result.current.setDraftMessage("Hello"));
  expect(result.current.state).toMatchObject({ selectedTab: "usage", draftMessage: "Hello" });
  rerender("task-2");
  // Changes kept for "task-1" don't show under "task-2", which starts with the default tab.
  expect(result.current.state.selectedTab).toBe("files");
  expect(localStorage).toHaveLength(0);
});
