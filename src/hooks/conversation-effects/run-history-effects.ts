import { SECRET_REQUEST_RESULT_PREFIX } from "#/constants/secret-request.ts";
import { applyAutomationFormCall } from "#/hooks/client-tools/apply-automation-form-call.ts";
import { findOpenCalls } from "#/hooks/client-tools/find-open-calls.ts";
import { enqueueSecretRequest } from "#/hooks/client-tools/secret-requests.ts";
import type { HistoryPage } from "#/hooks/conversations/conversation-history-query.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { seedModelSwitchesFromHistory } from "#/stores/model-switches.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  isAutomationFormUpdateAction,
  isGoalUpdate,
  isRequestSecretAction,
} from "#/utils/conversations/event-guards.ts";
import { confirmUserMessage, storeGoalStatus } from "./shared-event-effects.ts";

/** What follows from events that were loaded rather than followed, once they are in the store. */
export function runHistoryEffects(conversationId: string, history: HistoryPage): void {
  const { events, uiEvents } = useEventStore.getState();
  seedModelSwitchesFromHistory(conversationId, uiEvents);
  // Not that of the page, which can be older than what the stream has told.
  const goal = events.findLast(isGoalUpdate);
  if (goal) storeGoalStatus(goal, conversationId);
  // An agent can be quicker than the page that has just started it.
  for (const event of events) {
    if (!event.isFromPlanningAgent && isAutomationFormUpdateAction(event)) {
      void applyAutomationFormCall(event.action, conversationId, event);
    }
  }
  const secretRequests = findOpenCalls(events, {
    isCall: isRequestSecretAction,
    answerPrefix: SECRET_REQUEST_RESULT_PREFIX,
  });
  for (const { action, tool_call_id } of secretRequests) {
    void enqueueSecretRequest(action, conversationId, tool_call_id);
  }
  for (const event of history.events) confirmUserMessage(event, conversationId);
  // Their echo may lie in an older page, which nothing is compared with.
  if (history.hasMore) usePendingMessageStore.getState().removeStartTaskMessages(conversationId);
}
