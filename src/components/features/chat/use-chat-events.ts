/*
 * Derives the chat's rows and two flags from the event store. The flags are computed from
 * `events`, while the rows come from `uiEvents` by way of a visibility filter.
 */
import { useMemo, useState } from "react";
import { useEventStore } from "#/stores/event-store.ts";
import { hasUserEvent, isChatVisibleEvent } from "#/utils/conversations/chat-visibility.ts";
import {
  isConversationStateUpdateEvent,
  isSystemPromptEvent,
} from "#/utils/conversations/event-guards.ts";
import { createGrowingFilter } from "#/utils/data/growing-list.ts";

/** The open conversation's events, and what the chat makes of them. */
export function useChatEvents() {
  const events = useEventStore((store) => store.events).toArray();
  const uiEvents = useEventStore((store) => store.uiEvents);
  // Held in state so that one filter serves every render. A new one each time would change the
  // memo's dependency and make it recompute always.
  const [filterVisible] = useState(() => createGrowingFilter(isChatVisibleEvent));
  const renderableEvents = useMemo(
    () => filterVisible(uiEvents.toArray()),
    [filterVisible, uiEvents],
  );
  const userEventsExist = useMemo(() => hasUserEvent(events), [events]);
  // A conversation whose agent events are all system prompts or state updates still counts as one
  // where the agent has done nothing.
  const hasSubstantiveAgentActions = useMemo(
    () =>
      events.some(
        (event) =>
          event.source === "agent" &&
          !isSystemPromptEvent(event) &&
          !isConversationStateUpdateEvent(event),
      ),
    [events],
  );
  return { events, renderableEvents, userEventsExist, hasSubstantiveAgentActions };
}
