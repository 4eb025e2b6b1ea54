/*
 * Draws the tab bar and works out which tabs stand on it. The tabs on offer are narrowed to the
 * pinned ones and the selected one, then to those that fit the width, measured on an invisible
 * copy. Each tab on offer still gets a button, which is told whether it is on the bar. Arrow keys
 * move the focus among the shown tabs through a map of their buttons, and the menu at the end
 * lists the tabs on offer in its own order.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useActiveProject } from "#/hooks/projects/use-active-project.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationLocalState } from "#/hooks/use-conversation-local-state.ts";
import { useSelectConversationTab } from "#/hooks/use-select-conversation-tab.ts";
import { useTaskList } from "#/hooks/use-task-list.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { findNextTab } from "#/utils/browser/find-next-tab.ts";
import {
  getConversationState,
  isPersistedConversationId,
} from "#/utils/conversations/conversation-local-storage.ts";
import type { ConversationTab } from "#/utils/conversations/conversation-local-storage.ts";
import { ConversationTabButton, TabMeasure } from "./conversation-tab-button.tsx";
import { ConversationTabsMenu } from "./conversation-tabs-menu.tsx";
import { BAR_TABS, MENU_TABS } from "./panel-tabs.ts";
import { useFittingTabs } from "./use-fitting-tabs.ts";

/** The tabs that stand on the bar if there is room. Selects the one that the conversation was left with. */
function useCandidateTabs(tabs: readonly ConversationTab[]): ConversationTab[] {
  const { conversationId } = useConversationId();
  const { unpinnedTabs } = useConversationLocalState(conversationId).state;
  // As a layout effect it restores the stored tab before the browser paints, so the tab of the
  // conversation shown before does not flash up. An id that is not persisted leaves the selection
  // as it is.
  useLayoutEffect(() => {
    if (!isPersistedConversationId(conversationId)) return;
    // Only once: another window of the conversation may go on to show something else.
    const { selectedTab: storedTab } = getConversationState(conversationId);
    useConversationStore.getState().setSelectedTab(storedTab);
  }, [conversationId]);
  const selectedTab = useConversationStore((store) => store.selectedTab);
  // An unpinned tab stands on the bar only while it is selected. With terminal unpinned and
  // selected it is kept, and it drops out once files is selected.
  return tabs.filter((tab) => tab === selectedTab || !unpinnedTabs.includes(tab));
}

/** The bar over the panel. */
export function ConversationTabs() {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { selectedTab, selectTab, isTabActive } = useSelectConversationTab();
  const barRef = useRef<HTMLDivElement>(null);
  const measuresRef = useRef<HTMLDivElement>(null);
  const buttonsRef = useRef(new Map<ConversationTab, HTMLButtonElement>());

  const { hasTaskList } = useTaskList();
  const hasProject = useActiveProject() !== null;
  // Two tabs depend on content: tasklist needs a task list and project an active project. The
  // others are on offer in any case.
  const isOffered = (tab: ConversationTab) =>
    (tab !== "tasklist" || hasTaskList) && (tab !== "project" || hasProject);
  const tabs = BAR_TABS.filter(isOffered);
  const candidates = useCandidateTabs(tabs);
  // Starts with all the candidates and is cut down in a layout effect once the widths are known.
  const shown = useFittingTabs(candidates, {
    barRef,
    measuresRef,
    selectedTab,
    activeTab: tabs.find(isTabActive),
  });

  // The Tab key reaches one tab, from which the arrow keys lead on.
  const [focusedTab, setFocusedTab] = useState<ConversationTab | null>(null);
  // The focused tab comes first, then the selected one, then the last on the bar. If files,
  // commits and terminal are shown, nothing has the focus and browser is selected, the Tab key
  // reaches terminal. Without this fallback no tab could be reached by key.
  const reachableTab =
    [focusedTab, selectedTab].find((tab) => shown.some((other) => other === tab)) ?? shown.at(-1);

  function moveFocus(event: KeyboardEvent, tab: ConversationTab) {
    const next = findNextTab(event.key, {
      index: shown.indexOf(tab),
      count: shown.length,
      isRightToLeft: i18n.dir(i18n.language) === "rtl",
    });
    // A key that leads nowhere keeps what the browser does with it.
    if (next === null) return;
    event.preventDefault();
    // Leaving the old button clears focusedTab and entering the new one sets it, in that order, so
    // the new tab becomes the reachable one. The selection does not change with the focus.
    buttonsRef.current.get(shown[next] ?? tab)?.focus();
  }

  return (
    <div ref={barRef} className="relative flex min-w-0 flex-1 items-center overflow-x-clip">
      <div ref={measuresRef} aria-hidden className="invisible absolute flex gap-1.5">
        {candidates.map((tab) => (
          <TabMeasure key={tab} tab={tab} isActive={isTabActive(tab)} />
        ))}
      </div>
      <div
        role={shown.length > 0 ? "tablist" : undefined}
        aria-label={shown.length > 0 ? t(I18nKey.CONVERSATION$TABS_LABEL) : undefined}
        onBlur={() => setFocusedTab(null)}
        className="flex"
      >
        {tabs.map((tab) => (
          <ConversationTabButton
            key={tab}
            ref={(button) => {
              // React passes null when the button goes or the callback changes, so the map holds
              // no button that has left the page.
              if (button) buttonsRef.current.set(tab, button);
              else buttonsRef.current.delete(tab);
            }}
            tab={tab}
            isOnBar={shown.includes(tab)}
            isActive={isTabActive(tab)}
            isSelected={tab === selectedTab}
            tabIndex={tab === reachableTab ? 0 : -1}
            onClick={() => selectTab(tab)}
            onFocus={() => setFocusedTab(tab)}
            onKeyDown={(event) => moveFocus(event, tab)}
          />
        ))}
      </div>
      <ConversationTabsMenu tabs={MENU_TABS.filter(isOffered)} />
    </div>
  );
}
