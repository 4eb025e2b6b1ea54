/*
 * Keeps the conversations in memory in three views that add and remove hold in step: by id, by
 * parent id, and as a list with the last changed ones first. Ids pass through compactId both when
 * stored and when looked up, so the two sides compare the same form.
 */
import { compactId } from "@velquin/agent-server-client";
import type { Conversation } from "./conversation.ts";

/** Finds conversations without a look at all the others. */
export function openConversationIndex() {
  const byId = new Map<string, Conversation>();
  const byParent = new Map<string, Set<Conversation>>();
  let newestFirst: Conversation[] = [];

  const find = (id: string): Conversation | null => byId.get(compactId(id)) ?? null;
  const childrenOf = (id: string): Set<Conversation> => byParent.get(compactId(id)) ?? new Set();

  /** Call it when something has happened in the conversation. */
  const moveToFront = (conversation: Conversation): void => {
    const place = newestFirst.indexOf(conversation);
    // This stops for 0, already in front, and for -1, not in the list, where splice(-1, 1) would
    // take out the last entry.
    if (place <= 0) return;
    newestFirst.splice(place, 1);
    newestFirst.unshift(conversation);
  };

  return {
    find,
    moveToFront,
    childrenOf,
    all: (): Iterable<Conversation> => byId.values(),
    /** The last changed ones first, as they stand now. */
    newestFirst: (): readonly Conversation[] => [...newestFirst],

    add(conversations: Conversation[]): void {
      for (const conversation of conversations) {
        const { id, parent_conversation_id: parent } = conversation.record.info;
        byId.set(compactId(id), conversation);
        // For a parent without children childrenOf gives a new set, which has to be stored here to
        // be found again.
        if (parent) byParent.set(compactId(parent), childrenOf(parent).add(conversation));
      }
      newestFirst = [...conversations, ...newestFirst].sort((a, b) =>
        a.updatedAt > b.updatedAt ? -1 : Number(a.updatedAt < b.updatedAt),
      );
    },

    remove(conversation: Conversation): void {
      const { id, parent_conversation_id: parent } = conversation.record.info;
      byId.delete(compactId(id));
      childrenOf(parent ?? "").delete(conversation);
      newestFirst = newestFirst.filter((other) => other !== conversation);
    },
  };
}
