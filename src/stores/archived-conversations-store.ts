/*
 * Keeps lists of archived conversation ids for each backend in a persisted store. Nothing here
 * adds to them: remove takes out one id at a time, and the schema given to keepInBrowser describes
 * the kept data.
 */
import { create } from "zustand";
import { persist } from "zustand/middleware";
import * as z from "zod/mini";
import { listOf, recordOf } from "#/utils/data/tolerant-schemas.ts";
import { keepInBrowser } from "./keep-in-browser.ts";

type Kept = { archivesByBackendId: Record<string, string[]> };

type ArchivedConversationsState = Kept & {
  remove: (backendId: string, conversationId: string) => void;
};

/** What older versions archived in this browser alone, until it has been carried over like the pins. */
export const useArchivedConversationsStore = create<ArchivedConversationsState>()(
  persist(
    (set, get) => ({
      archivesByBackendId: {},
      remove(backendId, conversationId) {
        const { archivesByBackendId } = get();
        const archives = archivesByBackendId[backendId];
        // An unknown backend or id changes nothing, so subscribers aren't woken.
        if (!archives?.includes(conversationId)) return;
        const left = archives.filter((id) => id !== conversationId);
        // Builds new objects instead of changing the old ones, so that subscribers notice.
        // Removing the last id leaves an empty list under its backend.
        set({ archivesByBackendId: { ...archivesByBackendId, [backendId]: left } });
      },
    }),
    keepInBrowser<ArchivedConversationsState, Kept>("archived-conversations", {
      archivesByBackendId: recordOf(listOf(z.string())),
    }),
  ),
);
