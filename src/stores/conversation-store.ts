/*
 * Makes one flat zustand store out of three slices. They share the same set, which merges what a
 * slice hands it into the whole, so field names must differ between slices.
 */
import { create } from "zustand";
import { type ComposerSlice, createComposerSlice } from "./conversation/composer-slice.ts";
import { createPanelSlice, type PanelSlice } from "./conversation/panel-slice.ts";
import {
  createPlanningSlice,
  getFreshPlanning,
  type PlanningSlice,
} from "./conversation/planning-slice.ts";
import { withDeveloperTools } from "./with-developer-tools.ts";

type ConversationStore = ComposerSlice &
  PanelSlice &
  PlanningSlice & {
    /** For when another conversation opens. */
    resetConversationState: () => void;
  };

/** How the open conversation's screen stands, and what its composer holds. */
export const useConversationStore = create<ConversationStore>()(
  withDeveloperTools(
    (set) => ({
      ...createComposerSlice(set),
      ...createPanelSlice(set),
      ...createPlanningSlice(set),
      // The mode is looked up by the address at the moment of the call, so the address must have
      // changed first. Attachments and panels stay.
      resetConversationState: () => set({ shouldHideSuggestions: false, ...getFreshPlanning() }),
    }),
    { name: "conversation-store" },
  ),
);
