import type { ConversationEvent, Page } from "@velquin/agent-server-client";
import { delay } from "msw";
import { MOCK_EVENTS } from "./conversation-fixtures.ts";

/** `page_id` names the first event of the page. */
function paginateEvents(
  events: ConversationEvent[],
  query: URLSearchParams,
): Page<ConversationEvent> {
  const before = query.get("timestamp__lt");
  // Those of the same time stay in their order.
  const sorted = events
    .filter(({ timestamp }) => !before || timestamp < before)
    .toSorted((one, other) => one.timestamp.localeCompare(other.timestamp));
  if (query.get("sort_order") === "TIMESTAMP_DESC") sorted.reverse();
  const start = Math.max(
    0,
    sorted.findIndex(({ id }) => id === query.get("page_id")),
  );
  const end = start + Number(query.get("limit") ?? 100);
  return { items: sorted.slice(start, end), next_page_id: sorted[end]?.id ?? null };
}

export async function searchMockEvents(conversationId: string, query: URLSearchParams) {
  // Long enough to see what the page shows while older messages load.
  const isLaterPage = query.has("timestamp__lt") || query.has("page_id");
  if (isLaterPage && conversationId.startsWith("pagination-")) await delay(500);
  return paginateEvents(MOCK_EVENTS.get(conversationId) ?? [], query);
}
