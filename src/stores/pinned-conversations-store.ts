import { create } from "zustand";
import { persist } from "zustand/middleware";
import * as z from "zod/mini";
import { listOf, recordOf } from "#/utils/data/tolerant-schemas.ts";
import { keepInBrowser } from "./keep-in-browser.ts";

type Kept = { pinsByBackendId: Record<string, string[]> };

type PinnedConversationsState = Kept & {
  remove: (backendId: string, conversationId: string) => void;
  /** Leaves only pins of conversations that exist. */
  pruneMissingConversations: (backendId: string, existingIds: readonly string[]) => void;
};

/**
 * What older versions pinned in this browser alone. Now a pin is a tag of the conversation, so nothing
 * is added here: each entry waits until it has been carried over.
 */
export const usePinnedConversationsStore = create<PinnedConversationsState>()(
  persist(
    (set, get) => {
      function keep(backendId: string, isKept: (conversationId: string) => boolean) {
        const { pinsByBackendId } = get();
        const pins = pinsByBackendId[backendId] ?? [];
        const kept = pins.filter(isKept);
        if (kept.length === pins.length) return;
        set({ pinsByBackendId: { ...pinsByBackendId, [backendId]: kept } });
      }
      return {
        pinsByBackendId: {},
        remove: (backendId, conversationId) => keep(backendId, (id) => id !== conversationId),
        pruneMissingConversations(backendId, existingIds) {
          const existing = new Set(existingIds);
          keep(backendId, (id) => existing.has(id));
        },
      };
    },
    keepInBrowser<PinnedConversationsState, Kept>("pinned-conversations", {
      pinsByBackendId: recordOf(listOf(z.string())),
    }),
  ),
);
