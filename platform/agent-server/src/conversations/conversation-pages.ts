import { limitOf } from "../../../server-kit/src/http/page-from.ts";
import type { Conversation } from "./conversation.ts";
import type { ConversationStore } from "./conversation-store.ts";

const MAX_REMEMBERED = 50;

/**
 * Gives the conversations in pages, the last changed ones first. Whoever goes on from one page to the
 * next keeps to the order of the first one: what changes its place meanwhile is neither left out nor
 * shown twice.
 */
export function openConversationPages(store: Pick<ConversationStore, "find" | "newestFirst">) {
  /** Where the pages begin that were announced lately, by their ids. */
  const announced = new Map<string, { order: readonly Conversation[]; start: number }>();

  function findStart(pageId: string | null) {
    const known = announced.get(pageId ?? "");
    if (known) return known;
    const order = store.newestFirst();
    const start = pageId ? order.findIndex(({ record }) => record.info.id === pageId) : 0;
    return { order, start: Math.max(0, start) };
  }

  return (query: URLSearchParams) => {
    const limit = limitOf(query, 20);
    const { order, start } = findStart(query.get("page_id"));
    const items: Conversation[] = [];
    let nextPageId: string | null = null;
    for (const [offset, conversation] of order.slice(start).entries()) {
      const { id } = conversation.record.info;
      if (store.find(id) !== conversation) continue;
      if (items.length === limit) {
        nextPageId = id;
        announced.delete(id);
        announced.set(id, { order, start: start + offset });
        break;
      }
      items.push(conversation);
    }
    const [oldest = ""] = announced.keys();
    if (announced.size > MAX_REMEMBERED) announced.delete(oldest);
    return { items, next_page_id: nextPageId };
  };
}
