import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import {
  type ConversationTab,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { openTab } from "./client-tools/tavrel-ui.ts";
import { useOptionalConversationId } from "./use-conversation-id.ts";

/** Of the button that shows and hides the panel. */
export const PANEL_TOGGLE_ID = "right-panel-toggle";

/** Shows or hides the panel beside the chat, as the user wants it in this conversation. */
export function showRightPanel(conversationId: string, isShown: boolean): void {
  const store = useConversationStore.getState();
  store.setHasRightPanelToggled(isShown);
  store.setIsRightPanelShown(isShown);
  setConversationState(conversationId, { rightPanelShown: isShown });
}

/** In a narrow window the panel is a page of its own, which the back button closes. */
function createTabActions(conversationId: string, isOwnPage: boolean) {
  const onTabChange = (tab: ConversationTab): void => {
    useConversationStore.getState().setSelectedTab(tab);
    setConversationState(conversationId, { selectedTab: tab });
  };
  const navigateToTab = (tab: ConversationTab): void => {
    showRightPanel(conversationId, true);
    openTab(tab, conversationId);
  };
  const openCommits = (section: "uncommitted" | null): void => {
    useConversationStore.getState().setCommitsAutoExpandSection(section);
    navigateToTab("commits");
  };
  /** Opens the tab, or closes the panel if it shows that tab already. */
  const selectTab = (tab: ConversationTab): void => {
    const { selectedTab, isRightPanelShown } = useConversationStore.getState();
    if (isRightPanelShown && selectedTab === tab) {
      if (!isOwnPage) showRightPanel(conversationId, false);
      return;
    }
    onTabChange(tab);
    showRightPanel(conversationId, true);
  };
  return {
    /** Leaves the panel shown or hidden as it is. */
    onTabChange,
    /** Opens the tab, in a narrow window as a page of its own. */
    navigateToTab,
    navigateToChanges: () => openCommits("uncommitted"),
    navigateToCommits: () => openCommits(null),
    selectTab,
  };
}

/** The tabs of the panel beside the open conversation. The functions stay the same between renders. */
export function useSelectConversationTab() {
  const { conversationId } = useOptionalConversationId();
  const isOwnPage = useNavigation().currentPath.endsWith("/panel");
  const actions = useMemo(
    () => createTabActions(conversationId ?? "", isOwnPage),
    [conversationId, isOwnPage],
  );
  const { selectedTab, isRightPanelShown } = useConversationStore(
    useShallow((store) => ({
      selectedTab: store.selectedTab,
      isRightPanelShown: store.isRightPanelShown,
    })),
  );
  return {
    ...actions,
    selectedTab,
    isRightPanelShown,
    isTabActive: (tab: ConversationTab): boolean => isRightPanelShown && selectedTab === tab,
  };
}
