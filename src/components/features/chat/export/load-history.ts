/*
 * Reads a conversation page by page from the newest event back, then merges the pages with the
 * events already at hand. It follows cursors while the server names them and otherwise asks for
 * events older than the oldest one received. Bad pages, paging that stands still and a total below
 * the expected count all end in an error.
 */
import type { ConversationEvent, Page } from "@velquin/agent-server-client";
import type { EventSearch } from "#/api/event-service.ts";

const PAGE_SIZE = 100;

type ReadPage = (search: EventSearch) => Promise<Page<ConversationEvent>>;

const findOldest = (items: readonly ConversationEvent[]): string | undefined =>
  items.map(({ timestamp }) => timestamp).sort()[0];

function mergeByTime<Event extends ConversationEvent>(
  received: readonly Event[],
  loaded: Iterable<Event>,
): Event[] {
  // Events without an id can't be matched, so each is kept. For the others the received copy wins
  // over the loaded one. Turning the received list round puts it oldest first, and as the sort is
  // stable, events with equal timestamps keep that order.
  const nameless: Event[] = [];
  const byId = new Map<string, Event>();
  for (const event of [...received.toReversed(), ...loaded]) {
    if (!event.id) nameless.push(event);
    else if (!byId.has(event.id)) byId.set(event.id, event);
  }
  return [...nameless, ...byId.values()].sort((one, other) => {
    return one.timestamp < other.timestamp ? -1 : Number(one.timestamp > other.timestamp);
  });
}

/**
 * The whole history of a conversation, in order, or an error: half of one must not pass for all of it.
 * `loaded` are the events that the page has already.
 */
export async function loadHistory(
  loaded: Iterable<ConversationEvent>,
  readPage: ReadPage,
  expectedCount: number | null,
): Promise<ConversationEvent[]> {
  const received: ConversationEvent[] = [];
  const seenIds = new Set<string>();
  const seenCursors = new Set<string>();
  let place: Pick<EventSearch, "pageId" | "timestampLt"> = {};
  let namelessCount = 0;
  let isPagedByTime = false;

  while (true) {
    const { items, next_page_id: cursor } = await readPage({
      limit: PAGE_SIZE,
      sortOrder: "TIMESTAMP_DESC",
      strictPagination: true,
      ...place,
    });
    if (!Array.isArray(items)) {
      throw new Error("Invalid transcript history response: expected page.items to be an array.");
    }
    received.push(...items);
    // Taken before this page is counted, to tell later whether it brought anything new.
    const knownCount = seenIds.size + namelessCount;
    for (const { id } of items) {
      if (id) seenIds.add(id);
      else namelessCount += 1;
    }
    if (cursor) {
      if (seenCursors.has(cursor)) {
        throw new Error("Transcript history pagination repeated a page cursor.");
      }
      seenCursors.add(cursor);
      place = { pageId: cursor };
      continue;
    }
    // Once cursors have been used, a page without one is the last, even when full: 200 events end
    // after two pages.
    const isEndOfCursors = seenCursors.size > 0 && !isPagedByTime;
    if (isEndOfCursors || items.length < PAGE_SIZE) break;

    // A server that pages by time alone names no cursor. The last page of one that does looks the same.
    if (expectedCount === null) {
      throw new Error("Transcript history pagination cannot prove that all events were loaded.");
    }
    const oldest = findOldest(items);
    const { timestampLt: bound } = place;
    // The first step by time has no bound yet and needs only a timestamp to go on from.
    const isStuck =
      !oldest || (bound && (seenIds.size + namelessCount === knownCount || oldest >= bound));
    if (isStuck) throw new Error("Transcript history pagination did not advance.");
    place = { timestampLt: oldest };
    isPagedByTime = true;
  }

  const events = mergeByTime(received, loaded);
  // More than expected is fine, as events may be added after the count was taken.
  if (expectedCount !== null && events.length < expectedCount) {
    throw new Error(
      `Transcript history is incomplete: expected ${expectedCount} persisted events, received ${events.length}.`,
    );
  }
  return events;
}
