import { useEventStore } from "#/stores/event-store.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isCondensationEvent, isErrorEvent } from "#/utils/conversations/event-guards.ts";

/** The figures follow the shorter history soon, or never. */
const QUIET_MS = 2500;
const TIMEOUT_MS = 90_000;

/** What the agent's last turn has filled, as far as the conversation has reported it. */
export function getPerTurnToken(conversationId: string): number | undefined {
  const { sourceConversationId, usage } = useMetricsStore.getState();
  return sourceConversationId === conversationId ? usage?.per_turn_token : undefined;
}

function hasComeSince(
  lastEvent: ConversationEvent | undefined,
  isMeant: (event: ConversationEvent) => boolean,
): boolean {
  const { events } = useEventStore.getState();
  const found = events.findLast((event) => event === lastEvent || isMeant(event));
  return found !== undefined && found !== lastEvent;
}

type Compaction = {
  conversationId: string;
  beforeToken: number;
  /** The last one from before. */
  lastEvent: ConversationEvent | undefined;
  signal: AbortSignal;
  quietMs?: number;
  timeoutMs?: number;
};

/**
 * Waits until the conversation has a shorter history. Answers how many tokens that fills, or null when
 * no such history has come.
 */
export function watchCompaction({
  conversationId,
  beforeToken,
  lastEvent,
  signal,
  quietMs = QUIET_MS,
  timeoutMs = TIMEOUT_MS,
}: Compaction): Promise<number | null> {
  return new Promise((resolve) => {
    let quietTimer: ReturnType<typeof setTimeout> | undefined;
    const getAfterToken = () => getPerTurnToken(conversationId) ?? beforeToken;

    function finish(): void {
      clearTimeout(timer);
      clearTimeout(quietTimer);
      stopEvents();
      stopMetrics();
      signal.removeEventListener("abort", finish);
      resolve(quietTimer === undefined ? null : getAfterToken());
    }
    function check(): void {
      if (quietTimer === undefined && hasComeSince(lastEvent, isCondensationEvent)) {
        quietTimer = setTimeout(finish, quietMs);
      }
      // The model has refused, say.
      if (quietTimer === undefined && hasComeSince(lastEvent, isErrorEvent)) return finish();
      if (quietTimer !== undefined && getAfterToken() < beforeToken) finish();
    }

    const timer = setTimeout(finish, timeoutMs);
    const stopEvents = useEventStore.subscribe(check);
    const stopMetrics = useMetricsStore.subscribe(check);
    signal.addEventListener("abort", finish);
    check();
  });
}
