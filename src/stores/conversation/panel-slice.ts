import {
  type ConversationTab,
  DEFAULT_CONVERSATION_STATE,
} from "#/utils/conversations/conversation-local-storage.ts";
import type { SetSlice } from "./set-slice.ts";

/** What stands beside the chat. */
export type PanelSlice = {
  isRightPanelShown: boolean;
  hasRightPanelToggled: boolean;
  isOverviewPanelShown: boolean;
  /** Lies over the page: while the pointer rests on it, or in a narrow window until it is closed. */
  isOverviewPanelPeeked: boolean;
  selectedTab: ConversationTab;
  /** What the commits tab is to open expanded. */
  commitsAutoExpandSection: "uncommitted" | null;

  setIsRightPanelShown: (isShown: boolean) => void;
  setHasRightPanelToggled: (hasToggled: boolean) => void;
  setIsOverviewPanelShown: (isShown: boolean) => void;
  setIsOverviewPanelPeeked: (isPeeked: boolean) => void;
  setSelectedTab: (tab: ConversationTab) => void;
  setCommitsAutoExpandSection: (section: PanelSlice["commitsAutoExpandSection"]) => void;
};

export const createPanelSlice = (set: SetSlice<PanelSlice>): PanelSlice => ({
  isRightPanelShown: false,
  hasRightPanelToggled: false,
  isOverviewPanelShown: false,
  isOverviewPanelPeeked: false,
  selectedTab: DEFAULT_CONVERSATION_STATE.selectedTab,
  commitsAutoExpandSection: null,

  // There is room for the panel or for the overview, which can be peeked at while the panel has it.
  setIsRightPanelShown: (isRightPanelShown) =>
    set({
      isRightPanelShown,
      ...(isRightPanelShown ? { isOverviewPanelShown: false } : { isOverviewPanelPeeked: false }),
    }),
  setHasRightPanelToggled: (hasRightPanelToggled) => set({ hasRightPanelToggled }),
  setIsOverviewPanelShown: (isOverviewPanelShown) =>
    set({ isOverviewPanelShown, isOverviewPanelPeeked: false }),
  setIsOverviewPanelPeeked: (isOverviewPanelPeeked) => set({ isOverviewPanelPeeked }),
  setSelectedTab: (selectedTab) => set({ selectedTab }),
  setCommitsAutoExpandSection: (commitsAutoExpandSection) => set({ commitsAutoExpandSection }),
});
