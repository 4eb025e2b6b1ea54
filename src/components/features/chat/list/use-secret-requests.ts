/*
 * Picks the pending secret requests of one conversation, and finds the events at which they belong
 * by the id of the tool call.
 */
import { useMemo } from "react";
import {
  type SecretRequest,
  usePendingSecretRequestStore,
} from "#/stores/pending-secret-request-store.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isActionEvent, isObservationEvent } from "#/utils/conversations/event-guards.ts";

export function useConversationSecretRequests(conversationId: string | null) {
  // The filter stays out of the selector, which would otherwise give a new array on every read.
  const requests = usePendingSecretRequestStore((store) => store.requests);
  return useMemo(
    () => requests.filter((request) => request.conversationId === conversationId),
    [requests, conversationId],
  );
}

/** The requests by the id of the event that shows the agent's call. */
export function findRequestPlaces(
  requests: readonly SecretRequest[],
  events: readonly UiEvent[],
): ReadonlyMap<string, SecretRequest> {
  const places = new Map<string, SecretRequest>();
  for (const request of requests) {
    const call = events.find(
      (event) =>
        (isActionEvent(event) || isObservationEvent(event)) &&
        event.tool_call_id === request.toolCallId,
    );
    // A request whose call isn't among the events gets no place. Of two for the same event, the
    // later one stays.
    if (call) places.set(call.id, request);
  }
  return places;
}
