import { useEffect } from "react";
import { useEventStore } from "#/stores/event-store.ts";
import {
  isAgentErrorEvent,
  isAgentEvent,
  isHookExecutionEvent,
} from "#/utils/conversations/event-guards.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

/** What the user is to hear of an event; the chat itself shows the failures of tools and hooks. */
export function getErrorToastText(event: object): string | null {
  if (isAgentEvent(event) && (isAgentErrorEvent(event) || isHookExecutionEvent(event))) return null;
  if (!("error" in event)) return null;
  const { error, error_code, message } = event as Record<string, unknown>;
  if (error_code === 401) return "Session expired.";
  const text = typeof error === "string" ? error : message;
  return typeof text === "string" ? text : "";
}

export function useConversationErrorToasts(): void {
  useEffect(
    () =>
      useEventStore.subscribe(({ events }, { events: previousEvents }) => {
        const last = events.at(-1);
        // Older events that are loaded later don't make it news again.
        if (!last || last === previousEvents.at(-1)) return;
        const text = getErrorToastText(last);
        if (text !== null) displayErrorToast(text);
      }),
    [],
  );
}
