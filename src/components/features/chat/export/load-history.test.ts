/*
 * Runs loadHistory against a small in-memory server that pages either by cursor or by time alone.
 * The cases cover complete histories, histories that can't be shown to be complete, and servers
 * whose paging never gets anywhere.
 */
import type { ConversationEvent } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import type { EventSearch } from "#/api/event-service.ts";
import { loadHistory } from "./load-history.ts";

/**
 * One second apart, so that comparing the timestamps as strings gives the order of time.
 */
const makeEvents = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: `event-${index}`,
    timestamp: new Date(index * 1000).toISOString(),
  })) as ConversationEvent[];

/** Newest first, as the loader asks for them. */
function serve(events: ConversationEvent[], pages: "by-cursor" | "by-time") {
  return async ({ limit = 0, pageId, timestampLt }: EventSearch) => {
    const older = events.filter(({ timestamp }) => !timestampLt || timestamp < timestampLt);
    const newest = older.toReversed();
    // A cursor is the id of the next page's first event: of 250 events the first page names
    // event-149.
    const start = pageId ? newest.findIndex(({ id }) => id === pageId) : 0;
    const next = pages === "by-cursor" ? newest[start + limit] : undefined;
    return { items: newest.slice(start, start + limit), next_page_id: next?.id ?? null };
  };
}

test.each([
  ["with cursors and no count", 250, "by-cursor", null],
  ["with cursors, ending with a full page", 200, "by-cursor", null],
  ["by time, ending with a full page", 200, "by-time", 200],
] as const)("the whole history is read %s", async (_case, length, pages, count) => {
  const events = makeEvents(length);
  // The last three events arrive from both sides, so the comparison also fails if duplicates are
  // kept.
  const loaded = events.slice(-3);
  expect(await loadHistory(loaded, serve(events, pages), count)).toEqual(events);
});

test.each([
  ["a full page that nothing proves to be all", 100, null, /cannot prove/],
  ["fewer events than there are", 90, 120, /expected 120 persisted events, received 90/],
])("%s is no history", async (_case, length, count, message) => {
  await expect(loadHistory([], serve(makeEvents(length), "by-time"), count)).rejects.toThrow(
    message,
  );
});

test.each([
  ["sends a cursor twice", { next_page_id: "again" }, /repeated a page cursor/],
  ["sends the same page for ever", { next_page_id: null }, /did not advance/],
])("a server that %s is left", async (_case, page, message) => {
  // A full page, since a shorter one would end the loop before either check is reached.
  const items = makeEvents(100);
  await expect(loadHistory([], async () => ({ items, ...page }), 500)).rejects.toThrow(message);
});
