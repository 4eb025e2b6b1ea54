import { replaceEqualDeep } from "@tanstack/react-query";
import type { Page } from "@velquin/agent-server-client";
import type { AppConversation } from "#/types/app-conversation.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";

export type ConversationPage = Page<AppConversation>;

/** Large pages cost a server hardly more than small ones. */
const MAX_PAGE_SIZE = 100;

type RefreshOptions = {
  readPage: (limit: number, pageId: string | null) => Promise<ConversationPage>;
  pageSize: number;
  /** Reads on to the end of what is known. */
  isThorough: boolean;
};

/** Puts the rows back into the pages where they were, and new ones into that of the row below them. */
function cutIntoPages(
  rows: readonly AppConversation[],
  known: readonly ConversationPage[],
  nextPageId: string | null,
): ConversationPage[] {
  const places = new Map(known.flatMap(({ items }, page) => items.map(({ id }) => [id, page])));
  const pages: AppConversation[][] = known.map(() => []);
  let place = known.length - 1;
  for (const row of rows.toReversed()) {
    place = Math.min(place, places.get(row.id) ?? place);
    pages[place]?.push(row);
  }
  const filled = pages.filter(({ length }) => length > 0).map((items) => items.reverse());
  if (filled.length === 0) return [{ items: [], next_page_id: nextPageId }];
  return filled.map((items, page) => ({
    items,
    next_page_id: filled[page + 1]?.[0]?.id ?? nextPageId,
  }));
}

/**
 * Brings loaded pages up to date without reading all of them again. Where something has happened last
 * comes first: below a conversation that is as it was, nothing has. What somebody has deleted, renamed
 * or tagged further down isn't noticed so; that takes a thorough refresh.
 */
export async function refreshConversationPages(
  known: readonly ConversationPage[],
  { readPage, pageSize, isThorough }: RefreshOptions,
): Promise<ConversationPage[]> {
  const knownRows = uniqueById(known.flatMap(({ items }) => items));
  const places = new Map(knownRows.map(({ id }, place) => [id, place]));
  /** The last page may have had place for more. */
  const capacity = Math.max(knownRows.length, known.length * pageSize);
  const knownEnd = known.at(-1)?.next_page_id ?? null;

  const rows = new Map<string, AppConversation>();
  const readIds = new Set<string>();
  let pageId: string | null = null;
  let readsAll = isThorough;
  do {
    const limit = readsAll ? Math.min(capacity - rows.size, MAX_PAGE_SIZE) : pageSize;
    const page = await readPage(limit, pageId);
    const countBefore = rows.size;
    let place = -1;
    let isUnchanged = false;
    for (const row of page.items) {
      const placeBefore = places.get(row.id) ?? -1;
      const before = knownRows[placeBefore];
      const now = replaceEqualDeep(before, row);
      rows.set(row.id, now);
      // Every answer may tell of broken conversations, however old they are.
      if (row.broken_reason) continue;
      place = placeBefore;
      isUnchanged = now === before;
    }
    pageId = page.next_page_id;
    // What was to follow has come to the top: only the server knows what follows now.
    readsAll ||= knownEnd !== null && rows.has(knownEnd);
    // A server may lead in a circle, or for ever on to nothing new.
    const leadsNowhere = pageId !== null && (readIds.has(pageId) || rows.size === countBefore);
    if (leadsNowhere || (pageId !== null && isUnchanged && !readsAll)) {
      for (const row of knownRows.slice(place + 1)) if (!rows.has(row.id)) rows.set(row.id, row);
      pageId = knownEnd;
      break;
    }
    if (pageId !== null) readIds.add(pageId);
  } while (pageId !== null && rows.size < capacity);
  return cutIntoPages([...rows.values()], known, pageId);
}
