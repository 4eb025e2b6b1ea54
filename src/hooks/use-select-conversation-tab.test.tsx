// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { getConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { subscribeTabSelection } from "./client-tools/tavrel-ui.ts";
import { useSelectConversationTab } from "./use-select-conversation-tab.ts";

afterEach(cleanup);

/**
 * The path decides the case: one that ends in "/panel" makes the hook treat the panel as a page of
 * its own.
 */
const renderAt = (currentPath: string) =>
  renderHook(useSelectConversationTab, {
    wrapper: ({ children }: { children: ReactNode }) => (
      <NavigationProvider
        value={{ conversationId: "c1", currentPath, isNavigating: false, navigate() {} }}
      >
        {children}
      </NavigationProvider>
    ),
  });

test("where the panel is a page of its own, its tab stays selected", () => {
  const { result } = renderAt("/conversations/c1/panel");
  act(() => result.current.selectTab("browser"));
  // The second call finds the tab shown already, which elsewhere would hide the panel.
  act(() => result.current.selectTab("browser"));
  expect(result.current.isTabActive("browser")).toBe(true);
});

test("a tab closes the panel that shows it, and takes the overview's place", () => {
  const { result } = renderAt("/");
  const onSelection = vi.fn<() => void>();
  const unsubscribe = subscribeTabSelection(onSelection);
  act(() => useConversationStore.getState().setIsOverviewPanelShown(true));

  // The store is shared by both tests and may still show "browser" from the one above. Another tab
  // is chosen here because selecting the shown one would close the panel.
  act(() => result.current.selectTab("terminal"));
  expect(result.current.isTabActive("terminal")).toBe(true);
  // The tab actions don't touch this flag themselves, so it is the store that must clear it.
  expect(useConversationStore.getState().isOverviewPanelShown).toBe(false);
  act(() => result.current.selectTab("terminal"));
  // Closing hides the panel but keeps the selection.
  expect(result.current).toMatchObject({ isRightPanelShown: false, selectedTab: "terminal" });
  // `selectTab` changes the store directly, while `navigateToTab` goes through `openTab`, which
  // tells the subscribers.
  expect(onSelection).not.toHaveBeenCalled();

  // In a narrow window the page goes where it hears that a tab was opened.
  act(() => result.current.navigateToChanges());
  expect(onSelection).toHaveBeenCalledOnce();
  expect(useConversationStore.getState().commitsAutoExpandSection).toBe("uncommitted");
  // `navigateToTab` itself stores just that the panel is shown, so the stored tab shows that
  // `openTab` has done its part.
  expect(getConversationState("c1")).toMatchObject({
    selectedTab: "commits",
    rightPanelShown: true,
  });
  unsubscribe();
});
