import {
  type ConversationMode,
  getConversationState,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import type { SetSlice } from "./set-slice.ts";

/** The second agent, which plans beside the conversation's own. */
export type PlanningSlice = {
  shouldShownAgentLoading: boolean;
  conversationMode: ConversationMode;
  planContent: string | null;
  /** The start task of the planning conversation while that one is being created. */
  subConversationTaskId: string | null;
  localPlanningConversationId: string | null;

  setShouldShownAgentLoading: (isLoading: boolean) => void;
  /** Also what the conversation in the page's address opens with from now on. */
  setConversationMode: (mode: ConversationMode) => void;
  setPlanContent: (content: string | null) => void;
  setSubConversationTaskId: (taskId: string | null) => void;
  setLocalPlanningConversationId: (conversationId: string | null) => void;
};

/** For code outside of the routes, whose only way to the id is the address. */
export function getConversationIdFromAddress(): string {
  if (typeof window === "undefined") return "";
  return /\/conversations\/([^/]+)/.exec(window.location.pathname)?.[1] ?? "";
}

/** For the conversation in the page's address. */
export const getFreshPlanning = () => ({
  conversationMode: getConversationState(getConversationIdFromAddress()).conversationMode,
  subConversationTaskId: null,
  localPlanningConversationId: null,
  planContent: null,
});

export const createPlanningSlice = (set: SetSlice<PlanningSlice>): PlanningSlice => ({
  ...getFreshPlanning(),
  shouldShownAgentLoading: false,

  setShouldShownAgentLoading: (shouldShownAgentLoading) => set({ shouldShownAgentLoading }),
  setConversationMode: (conversationMode) => {
    setConversationState(getConversationIdFromAddress(), { conversationMode });
    set({ conversationMode });
  },
  setPlanContent: (planContent) => set({ planContent }),
  setSubConversationTaskId: (subConversationTaskId) => set({ subConversationTaskId }),
  setLocalPlanningConversationId: (localPlanningConversationId) =>
    set({ localPlanningConversationId }),
});
