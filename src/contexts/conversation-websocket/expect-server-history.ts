import { type ConversationEvent, ConversationEventsClient } from "@velquin/agent-server-client";
import { expect } from "vitest";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { useEventStore } from "#/stores/event-store.ts";

/** The page has what the server has, in its order, and nothing half finished. Gives the history. */
export async function expectServerHistory(
  { host, apiKey }: Backend,
  conversationId: string,
): Promise<ConversationEvent[]> {
  const client = new ConversationEventsClient({ baseUrl: host, apiKey, conversationId });
  const { items: history } = await client.search({ limit: 1000 });
  const ids = new Set(history.map(({ id }) => id));
  const { events, uiEvents } = useEventStore.getState();
  expect([...events].filter(({ id }) => ids.has(id))).toMatchObject(history);
  expect([...uiEvents].filter(({ kind }) => kind === "StreamingDeltaEvent")).toEqual([]);
  return history;
}
