import { useEventStore } from "./event-store.ts";
import { useMetricsStore } from "./metrics-store.ts";

const MAX_LEFT = 3;

/** The conversations that the user has left last, as he saw them. */
const leftConversations = new Map<string, ReturnType<typeof useEventStore.getState>>();

const toKey = (conversationId: string | null, scope: string | null) =>
  JSON.stringify([scope, conversationId]);

/** Shows it at once as the user knows it. What has happened since comes from the server. */
export function openConversation(conversationId: string | null, scope: string): void {
  const last = useEventStore.getState();
  const lastKey = toKey(last.loadedConversationId, last.loadedConversationScope);
  const key = toKey(conversationId, scope);
  if (key === lastKey) return;

  const known = leftConversations.get(key);
  leftConversations.delete(key);
  leftConversations.set(lastKey, last);
  const [oldestKey = ""] = leftConversations.keys();
  if (leftConversations.size > MAX_LEFT) leftConversations.delete(oldestKey);

  if (known) useEventStore.setState(known);
  else last.clearEventsForConversation(conversationId, scope);
  useMetricsStore.getState().resetMetrics();
}
