/*
 * Builds one fixed conversation record and a hundred messages for it when the module loads, and
 * answers searches over those messages from memory. The search gets the same array both as the
 * events and as their order in time, so it must stay sorted by timestamp.
 */
import type { AppConversation, ConversationEvent, Page } from "@velquin/agent-server-client";
import { searchEvents } from "../../agent-server/src/conversations/search-events.ts";

const FIRST_EVENT = Date.parse("2026-05-13T00:00:00.000Z");
const LABEL = "Cloud pagination message";
const sixDaysAgo = new Date(Date.now() - 6 * 24 * 60 * 60 * 1000).toISOString();

/** A conversation that stands in every list, with a history longer than a page. */
export const paginationConversation = {
  id: "pagination-cloud",
  title: "Cloud pagination fixture",
  llm_model: "velquin/claude-haiku-4-5-20251001",
  execution_status: "idle",
  created_at: sixDaysAgo,
  updated_at: sixDaysAgo,
} satisfies Partial<AppConversation>;

/**
 * Event n lies n minutes after FIRST_EVENT: 1 at 00:01, 100 at 01:40, and both 50 and 51 at 00:50,
 * where only the order in the array tells them apart.
 */
const events = Array.from({ length: 100 }, (_, index): ConversationEvent => {
  const number = index + 1;
  // Two of them share their time, as it happens in real histories.
  const minutes = number === 51 ? 50 : number;
  return {
    id: `${LABEL.toLowerCase().replaceAll(" ", "-")}-${number}`,
    kind: "MessageEvent",
    source: "agent",
    timestamp: new Date(FIRST_EVENT + minutes * 60_000).toISOString(),
    llm_message: { role: "assistant", content: [{ type: "text", text: `${LABEL} ${number}` }] },
    activated_skills: [],
    extended_content: [],
  };
});
const numbers = new Map(events.map(({ id }, index) => [id, index]));

export const searchPaginationEvents = (query: URLSearchParams): Page<ConversationEvent> =>
  searchEvents({ events, byTime: events, numberOf: (id) => numbers.get(id) }, query);
