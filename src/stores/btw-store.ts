/*
 * Keeps the side questions of each conversation in memory, from asking to answer. Adding one
 * returns an id, with which the caller later resolves, fails or dismisses it. All changes go
 * through one helper that replaces only the list of the conversation concerned.
 */
import { create } from "zustand";
import { randomUUID } from "#/utils/data/random-uuid.ts";
import { withDeveloperTools } from "./with-developer-tools.ts";

/** A question that the user asked the agent beside its task. */
export type BtwEntry = { id: string; question: string } & (
  | { status: "pending"; response?: undefined }
  /** The answer, or why there is none. */
  | { status: "done" | "error"; response: string }
);

type BtwState = {
  /** Oldest first. */
  entriesByConversation: Readonly<Record<string, readonly BtwEntry[]>>;
  /** Returns the new entry's id. */
  addPending: (conversationId: string, question: string) => string;
  resolve: (conversationId: string, entryId: string, response: string) => void;
  fail: (conversationId: string, entryId: string, message: string) => void;
  dismiss: (conversationId: string, entryId: string) => void;
};

export const useBtwStore = create<BtwState>()(
  withDeveloperTools(
    (set) => {
      // A conversation without entries starts from an empty list. Lists are copied, never changed
      // in place, so that subscribers notice.
      const change = (
        conversationId: string,
        changeEntries: (entries: readonly BtwEntry[]) => readonly BtwEntry[],
      ) =>
        set(({ entriesByConversation }) => ({
          entriesByConversation: {
            ...entriesByConversation,
            [conversationId]: changeEntries(entriesByConversation[conversationId] ?? []),
          },
        }));
      // Serves both endings, which differ only in status. An id that isn't in the list changes no
      // entry, so an answer after dismissal is lost without an error.
      const finish =
        (status: "done" | "error") =>
        (conversationId: string, entryId: string, response: string): void =>
          change(conversationId, (entries) =>
            entries.map((entry) => (entry.id === entryId ? { ...entry, status, response } : entry)),
          );
      return {
        entriesByConversation: {},
        addPending(conversationId, question) {
          const id = randomUUID();
          change(conversationId, (entries) => [...entries, { id, question, status: "pending" }]);
          return id;
        },
        resolve: finish("done"),
        fail: finish("error"),
        dismiss: (conversationId, entryId) =>
          change(conversationId, (entries) => entries.filter(({ id }) => id !== entryId)),
      };
    },
    { name: "BtwStore" },
  ),
);
