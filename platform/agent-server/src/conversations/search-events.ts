/*
 * Turns the wanted times into a range of positions in `byTime`, end excluded, and cuts one page
 * out of it. A page id names the first event of the page that it asks for, in either direction.
 */
import type { ConversationEvent, Page } from "@velquin/agent-server-client";
import { limitOf } from "../../../server-kit/src/http/page-from.ts";
import type { EventLog } from "./event-log.ts";
import { firstAt } from "./first-at.ts";

const USUAL_LIMIT = 100;

/** A page of events in the order of their times. It costs the same in a long history as in a short one. */
export function searchEvents(
  { events, byTime, numberOf }: Pick<EventLog, "events" | "byTime" | "numberOf">,
  query: URLSearchParams,
): Page<ConversationEvent> {
  const after = query.get("timestamp__gte");
  const before = query.get("timestamp__lt");
  const from = after ? firstAt(byTime, after) : 0;
  const until = before ? firstAt(byTime, before) : byTime.length;
  const isNewestFirst = query.get("sort_order") === "TIMESTAMP_DESC";

  const firstEvent = events[numberOf(query.get("page_id") ?? "") ?? -1];
  // Events may share a timestamp, so the search starts at the first of that time and goes on to
  // this very event.
  const place = firstEvent ? byTime.indexOf(firstEvent, firstAt(byTime, firstEvent.timestamp)) : -1;
  // An unknown id gives -1, and one outside the times fails too: both start again with the first
  // page.
  const isFound = place >= from && place < until;
  const limit = limitOf(query, USUAL_LIMIT);
  if (isNewestFirst) {
    // With 250 events and a limit of 100, the first page holds positions 150 to 249 and names 149,
    // with which the next one ends.
    const end = isFound ? place + 1 : until;
    const start = Math.max(from, end - limit);
    const next = start > from ? byTime[start - 1] : undefined;
    return { items: byTime.slice(start, end).reverse(), next_page_id: next?.id ?? null };
  }
  const start = isFound ? place : from;
  const end = Math.min(until, start + limit);
  const next = end < until ? byTime[end] : undefined;
  return { items: byTime.slice(start, end), next_page_id: next?.id ?? null };
}
