/*
 * Keeps for each conversation a list of notes and the name of the profile in use, and one more
 * name for a conversation yet to come. Notes enter through addEntries, which skips known ids, so a
 * switch can be reported live and again with the loaded history. recordSwitch adds a note and sets
 * the profile, whereas seedSwitches adds notes alone and leaves the profile to its caller. Updates
 * build new objects instead of changing the old ones, since an unchanged reference is how the code
 * tells that nothing happened.
 */
import type { LlmProfileSummary } from "@velquin/agent-server-client";
import { create } from "zustand";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { withDeveloperTools } from "./with-developer-tools.ts";

/** A note of the chat: a switch to another model, or a choice of models. */
export type ModelSwitchEntry = {
  id: string;
  /** The event that it follows. */
  anchorEventId: string | null;
  /** What a choice offers. */
  profiles: readonly LlmProfileSummary[];
  /**
   * Set for a switch and absent from what show adds, which tells the two kinds of note apart.
   */
  switchedTo?: string;
  initiator?: "user" | "agent" | "router";
  reason?: string;
};

export type ModelSwitchOptions = Partial<Pick<ModelSwitchEntry, "id" | "initiator" | "reason">>;

/** A switch that an event of the conversation tells of. */
export type RecordedModelSwitch = ModelSwitchOptions & {
  /**
   * Required here, though optional for recordSwitch: a repeated event is recognized by its id
   * alone.
   */
  id: string;
  anchorEventId: string | null;
  profileName: string;
};

type ByConversation<Value> = Readonly<Record<string, Value>>;

type ModelState = {
  entriesByConversation: ByConversation<readonly ModelSwitchEntry[]>;
  activeProfileByConversation: ByConversation<string>;
  /** Chosen on the home page for the next conversation. */
  homeLlmProfile: string | null;
};

type ModelActions = {
  show: (
    conversationId: string,
    anchorEventId: string | null,
    profiles: readonly LlmProfileSummary[],
  ) => void;
  recordSwitch: (
    conversationId: string,
    anchorEventId: string | null,
    profileName: string,
    options?: ModelSwitchOptions,
  ) => void;
  seedSwitches: (conversationId: string, switches: readonly RecordedModelSwitch[]) => void;
  setActiveProfile: (conversationId: string, profileName: string) => void;
  clearActiveProfile: (conversationId: string) => void;
  setHomeLlmProfile: (profileName: string | null) => void;
  clear: (conversationId: string) => void;
  clearAll: () => void;
};

/** Without those that are known already. */
function addEntries(
  { entriesByConversation }: ModelState,
  conversationId: string,
  entries: readonly ModelSwitchEntry[],
) {
  const known = entriesByConversation[conversationId] ?? [];
  // The entry that is there already wins, and the rest go to the end: with x known, adding x and y
  // appends y and leaves the old x as it was.
  const added = entries.filter(({ id }) => !known.some((entry) => entry.id === id));
  return added.length > 0
    ? { ...entriesByConversation, [conversationId]: [...known, ...added] }
    : entriesByConversation;
}

const toEntry = ({ profileName, ...recorded }: RecordedModelSwitch): ModelSwitchEntry => ({
  ...recorded,
  profiles: [],
  switchedTo: profileName,
});

function without<Value>(values: ByConversation<Value>, conversationId: string) {
  // Handing back the same object lets clearActiveProfile see by identity that there was nothing to
  // remove.
  if (!Object.hasOwn(values, conversationId)) return values;
  return Object.fromEntries(Object.entries(values).filter(([id]) => id !== conversationId));
}

/**
 * clearAll merges this into the store, so the actions survive it. A new field of ModelState needs
 * its start value here, or it would outlast clearAll.
 */
const EMPTY: ModelState = {
  entriesByConversation: {},
  activeProfileByConversation: {},
  homeLlmProfile: null,
};

/** Which model each conversation runs, and the notes that the chat shows of its switches. */
export const useModelStore = create<ModelState & ModelActions>()(
  withDeveloperTools(
    (set, get) => ({
      ...EMPTY,

      show: (conversationId, anchorEventId, profiles) =>
        set((state) => ({
          entriesByConversation: addEntries(state, conversationId, [
            { id: randomUUID(), anchorEventId, profiles },
          ]),
        })),

      recordSwitch: (conversationId, anchorEventId, profileName, options = {}) => {
        // Without an id the switch counts as new each time. A caller that reads it from an event
        // passes the event's id, so that the history doesn't add it again.
        const { id = randomUUID(), initiator = "user", reason } = options;
        get().seedSwitches(conversationId, [{ id, anchorEventId, profileName, initiator, reason }]);
        // Runs even if the id was known and no note was added: the profile follows the latest
        // call.
        get().setActiveProfile(conversationId, profileName);
      },

      seedSwitches: (conversationId, switches) =>
        set((state) => {
          const entries = addEntries(state, conversationId, switches.map(toEntry));
          // Returning the state itself makes zustand skip its subscribers when a history is loaded
          // again.
          return entries === state.entriesByConversation
            ? state
            : { entriesByConversation: entries };
        }),

      setActiveProfile: (conversationId, profileName) =>
        set(({ activeProfileByConversation }) => ({
          activeProfileByConversation: {
            ...activeProfileByConversation,
            [conversationId]: profileName,
          },
        })),

      clearActiveProfile: (conversationId) =>
        set((state) => {
          const profiles = without(state.activeProfileByConversation, conversationId);
          return profiles === state.activeProfileByConversation
            ? state
            : { activeProfileByConversation: profiles };
        }),

      setHomeLlmProfile: (homeLlmProfile) => set({ homeLlmProfile }),

      clear: (conversationId) =>
        set((state) => ({
          entriesByConversation: without(state.entriesByConversation, conversationId),
          activeProfileByConversation: without(state.activeProfileByConversation, conversationId),
        })),

      clearAll: () => set(EMPTY),
    }),
    { name: "ModelStore" },
  ),
);
