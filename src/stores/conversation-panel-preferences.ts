/*
 * Keeps how the list of conversations is sorted, grouped, filtered and labelled, and saves it in
 * the browser. The store joins plain preferences with the actions that change them. What is read
 * back goes through a schema for each preference, so the types, the defaults and the schemas at
 * the end have to name the same fields. Layout settings form a group of their own, because a
 * preset can set them together.
 */
import { create } from "zustand";
import { persist } from "zustand/middleware";
import * as z from "zod/mini";
import { listOf } from "#/utils/data/tolerant-schemas.ts";
import { keepInBrowser } from "./keep-in-browser.ts";

/** Older than this, and a conversation may be left out of the list. */
export const OLDER_CONVERSATION_CUTOFFS = {
  "1h": 3_600_000,
  "1d": 86_400_000,
  "7d": 604_800_000,
  "30d": 2_592_000_000,
} as const;
export type OlderConversationCutoff = keyof typeof OLDER_CONVERSATION_CUTOFFS;
/**
 * Runs from the shortest to the longest, as the keys are written above. The cast is needed because
 * Object.keys returns plain strings.
 */
export const OLDER_CONVERSATION_CUTOFF_OPTIONS = Object.keys(
  OLDER_CONVERSATION_CUTOFFS,
) as OlderConversationCutoff[];

/**
 * Asks for own keys only, so that inherited names such as "toString" don't pass as a cutoff.
 */
export function isOlderConversationCutoff(value: unknown): value is OlderConversationCutoff {
  return typeof value === "string" && Object.hasOwn(OLDER_CONVERSATION_CUTOFFS, value);
}

const DEFAULT_CUTOFF: OlderConversationCutoff = "7d";

export type ConversationSort = "updated" | "created";
export type GroupBy = "location" | "tag";
export type AutomationFilterMode = "all" | "hide-automations" | "only-automations";

/** How the list is laid out; a preset sets all of it. */
export type LayoutSettings = {
  organizeMode: "chronological" | "grouped";
  groupBy: GroupBy;
  conversationSort: ConversationSort;
  /** "relevant" leaves only conversations whose agent can go on at once. */
  threadScope: "all" | "relevant";
  showOlderConversations: boolean;
  showRepoBranchMetadata: boolean;
  showLlmProfiles: boolean;
  showTagsMetadata: boolean;
  showHoverMetadata: boolean;
};

export const DEFAULT_LAYOUT_SETTINGS: LayoutSettings = {
  organizeMode: "chronological",
  groupBy: "location",
  conversationSort: "updated",
  threadScope: "all",
  showOlderConversations: true,
  showRepoBranchMetadata: false,
  showLlmProfiles: false,
  showTagsMetadata: true,
  showHoverMetadata: true,
};

/**
 * The part that is saved. A new preference also needs a default below and a schema in the call of
 * keepInBrowser.
 */
export type ConversationPanelPreferences = LayoutSettings & {
  olderConversationCutoff: OlderConversationCutoff;
  showArchivedConversations: boolean;
  automationFilterMode: AutomationFilterMode;
  /** Of "only-automations"; none means all runs. */
  selectedAutomationNames: string[];
  /** Each a tag's key, "=" and its value. */
  selectedTagFacets: string[];
  /** The user's own order of folders. */
  groupFolderOrder: string[];
};

export const DEFAULT_CONVERSATION_PANEL_PREFERENCES: ConversationPanelPreferences = {
  ...DEFAULT_LAYOUT_SETTINGS,
  olderConversationCutoff: DEFAULT_CUTOFF,
  showArchivedConversations: false,
  automationFilterMode: "all",
  selectedAutomationNames: [],
  selectedTagFacets: [],
  groupFolderOrder: [],
};

/**
 * The names of all preferences that are boolean. Other fields map to never and drop out of the
 * union, so toggle can't be called with "groupBy", for instance.
 */
type Switch = {
  [Name in keyof ConversationPanelPreferences]: ConversationPanelPreferences[Name] extends boolean
    ? Name
    : never;
}[keyof ConversationPanelPreferences];

type Actions = {
  toggleShowOlderConversations: () => void;
  setOlderConversationCutoff: (cutoff: string) => void;
  toggleShowArchivedConversations: () => void;
  toggleShowRepoBranchMetadata: () => void;
  toggleShowLlmProfiles: () => void;
  toggleShowTagsMetadata: () => void;
  toggleShowHoverMetadata: () => void;
  setConversationSort: (sort: ConversationSort) => void;
  setThreadScope: (scope: LayoutSettings["threadScope"]) => void;
  setAutomationFilterMode: (mode: AutomationFilterMode) => void;
  toggleAutomationName: (name: string) => void;
  toggleTagFacet: (facet: string) => void;
  clearFilterSelections: () => void;
  setGroupFolderOrder: (order: readonly string[]) => void;
  applyLayoutSettings: (settings: Partial<LayoutSettings>) => void;
};

/**
 * Takes the member out if it is there and otherwise adds it at the end: "b" turns ["a"] into ["a",
 * "b"], and a second time back into ["a"]. It returns a new list either way.
 */
const toggleMember = (members: string[], member: string): string[] =>
  members.includes(member) ? members.filter((one) => one !== member) : [...members, member];

/** How this browser shows the conversations, whichever backend they are on. */
export const useConversationPanelPreferences = create<ConversationPanelPreferences & Actions>()(
  persist(
    (set) => {
      // Makes the action for one switch. It reads the state when it is called, not when it is
      // made, so quick calls in a row each flip the latest value.
      const toggle = (name: Switch) => () => set((state) => ({ [name]: !state[name] }));
      return {
        ...DEFAULT_CONVERSATION_PANEL_PREFERENCES,
        toggleShowOlderConversations: toggle("showOlderConversations"),
        // Takes any string, so a caller needn't check it first. An unknown one, such as "2d", sets
        // the default of seven days and doesn't keep the former choice.
        setOlderConversationCutoff: (cutoff) =>
          set({
            olderConversationCutoff: isOlderConversationCutoff(cutoff) ? cutoff : DEFAULT_CUTOFF,
          }),
        toggleShowArchivedConversations: toggle("showArchivedConversations"),
        toggleShowRepoBranchMetadata: toggle("showRepoBranchMetadata"),
        toggleShowLlmProfiles: toggle("showLlmProfiles"),
        toggleShowTagsMetadata: toggle("showTagsMetadata"),
        toggleShowHoverMetadata: toggle("showHoverMetadata"),
        setConversationSort: (conversationSort) => set({ conversationSort }),
        setThreadScope: (threadScope) => set({ threadScope }),
        // The chosen names belong to "only-automations" and are dropped on a change to another
        // mode. With "Digest" chosen, going to "all" and back therefore shows the runs of all
        // automations.
        setAutomationFilterMode: (automationFilterMode) =>
          set((state) => ({
            automationFilterMode,
            selectedAutomationNames:
              automationFilterMode === "only-automations" ? state.selectedAutomationNames : [],
          })),
        // Leaves the filter mode as it is. Taking out the last name gives an empty list, which
        // means all runs and not none.
        toggleAutomationName: (name) =>
          set((state) => ({
            selectedAutomationNames: toggleMember(state.selectedAutomationNames, name),
          })),
        toggleTagFacet: (facet) =>
          set((state) => ({ selectedTagFacets: toggleMember(state.selectedTagFacets, facet) })),
        // Empties both selections but keeps the mode, so "only-automations" goes on hiding other
        // conversations.
        clearFilterSelections: () => set({ selectedTagFacets: [], selectedAutomationNames: [] }),
        // Copies the order, as the caller's list is read-only and the store's is not.
        setGroupFolderOrder: (order) => set({ groupFolderOrder: [...order] }),
        // The store merges what it is given: settings that a partial preset leaves out keep their
        // value, as do filters and the folder order, which aren't part of the layout.
        applyLayoutSettings: (settings) => set(settings),
      };
    },
    keepInBrowser<ConversationPanelPreferences & Actions, ConversationPanelPreferences>(
      "conversation-panel-preferences",
      {
        organizeMode: z.enum(["chronological", "grouped"]),
        groupBy: z.enum(["location", "tag"]),
        conversationSort: z.enum(["updated", "created"]),
        threadScope: z.enum(["all", "relevant"]),
        showOlderConversations: z.boolean(),
        showRepoBranchMetadata: z.boolean(),
        showLlmProfiles: z.boolean(),
        showTagsMetadata: z.boolean(),
        showHoverMetadata: z.boolean(),
        olderConversationCutoff: z.enum(OLDER_CONVERSATION_CUTOFF_OPTIONS),
        showArchivedConversations: z.boolean(),
        automationFilterMode: z.enum(["all", "hide-automations", "only-automations"]),
        selectedAutomationNames: listOf(z.string()),
        selectedTagFacets: listOf(z.string()),
        groupFolderOrder: listOf(z.string()),
      },
    ),
  ),
);
