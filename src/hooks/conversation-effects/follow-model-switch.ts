/*
 * Carries a model switch found in an event over to the stores and the query cache. The switch is
 * recorded for the conversation and the active profile set; then the cached model is updated if
 * the event names one, and the affected queries are invalidated last so that they catch up with
 * the server.
 */
import type { QueryClient } from "@tanstack/react-query";
import {
  invalidateConversationQueries,
  setCachedLlmModel,
} from "#/hooks/conversations/cached-conversations.ts";
import { CONVERSATION_CONFIGURATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import {
  readModelSwitch,
  recordModelSwitch,
  setActiveLlmProfile,
} from "#/stores/model-switches.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isObservationEvent } from "#/utils/conversations/event-guards.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";

/** Goes on with the model that the agent, or the router for it, has switched to. */
export function followModelSwitch(
  event: ConversationEvent,
  conversationId: string,
  queryClient: QueryClient,
): void {
  // Events that record no switch end here, so callers can pass any event.
  const recorded = readModelSwitch(event);
  if (!recorded) return;
  const { profileName, ...options } = recorded;
  recordModelSwitch(conversationId, profileName, undefined, options);
  setActiveLlmProfile(conversationId, profileName, event.timestamp);
  // Without a filled model name the cached one stays until the conversation is read again.
  const model = isObservationEvent(event) && event.observation.active_model;
  if (isFilledText(model)) setCachedLlmModel(queryClient, conversationId, model);
  void invalidateConversationQueries(queryClient, conversationId);
  void queryClient.invalidateQueries({
    queryKey: CONVERSATION_CONFIGURATION_QUERY_KEYS.modelRouterAll,
  });
}
