// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useFilesTabStore } from "#/stores/files-tab-store.ts";
import { getConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { dispatchTavrelUIAction, subscribeTabSelection } from "./tavrel-ui.ts";

// The panel starts hidden, on a tab that none of the cases opens, so that any change shows.
beforeEach(() => {
  useConversationStore.setState({ selectedTab: "usage", isRightPanelShown: false });
  useFilesTabStore.getState().setSelectedPath(null, "other");
});

// The working directory and the line number are cut off: "/workspace/project/src/a.ts:12" selects
// "src/a.ts". The directory itself leaves no file to select, but the files tab still opens.
test.each([
  [{ command: "open_tab", tab: "terminal" }, "terminal", null],
  [{ command: "open_tab", tab: "vscode" }, "files", null],
  [{ command: "navigate_to_file", path: "/workspace/project/src/a.ts:12" }, "files", "src/a.ts"],
  [{ command: "show_preview", path: "report.html" }, "files", "report.html"],
  [{ command: "navigate_to_file", path: "/workspace/project" }, "files", null],
])("%j shows the user its tab and file", (action, tab, path) => {
  const listener = vi.fn<() => void>();
  const unsubscribe = subscribeTabSelection(listener);
  dispatchTavrelUIAction(action, "c1");
  unsubscribe();
  expect(useConversationStore.getState()).toMatchObject({
    selectedTab: tab,
    isRightPanelShown: true,
    hasRightPanelToggled: true,
  });
  // The tab is also stored for the conversation, apart from the shared panel state.
  expect(getConversationState("c1").selectedTab).toBe(tab);
  expect(useFilesTabStore.getState().selectedPath).toBe(path);
  // Opening a file goes through openTab as well, so listeners hear of it once.
  expect(listener).toHaveBeenCalledOnce();
});

// Covers an unknown tab, a missing tab and an unknown command.
test.each([
  { command: "open_tab", tab: "settings" },
  { command: "open_tab" },
  { command: "close" },
])("%j changes nothing", (action) => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  dispatchTavrelUIAction(action, "c1");
  expect(useConversationStore.getState()).toMatchObject({
    selectedTab: "usage",
    isRightPanelShown: false,
  });
  // Only a tab that was named but isn't known gets a warning. The other two cases pass silently.
  expect(warn).toHaveBeenCalledTimes(action.tab ? 1 : 0);
  warn.mockRestore();
});
