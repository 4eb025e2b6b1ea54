import { useEventStore } from "#/stores/event-store.ts";
import { type GoalStatusValue, useGoalStore } from "#/stores/goal-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { concatenateTextParts } from "#/utils/conversations/concatenate-text-parts.ts";
import { clearConfirmedDraft } from "#/utils/conversations/conversation-local-storage.ts";
import {
  isAgentErrorEvent,
  isErrorEvent,
  isGoalUpdate,
  isStatsUpdate,
  isUserMessageEvent,
} from "#/utils/conversations/event-guards.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { aggregateConversationMetrics } from "./aggregate-conversation-metrics.ts";
import { findStandingError, isGoingOn } from "./find-standing-error.ts";
import { trackErrorOutcome } from "./track-error-outcome.ts";

/** Shows an error of the conversation. Both kinds go to analytics, a tool's error only there. */
function reportError(event: ConversationEvent, sourcePrefix: "" | "planning_"): void {
  if (isErrorEvent(event)) {
    const { id, code, detail, classification } = event;
    const metadata = { eventId: id, errorCode: code };
    trackErrorOutcome(`${sourcePrefix}conversation`, metadata, classification);
    useErrorMessageStore.getState().setErrorMessage(detail, "conversation", code, classification);
  } else if (isAgentErrorEvent(event)) {
    const { id, tool_name, tool_call_id, classification } = event;
    const metadata = { eventId: id, toolName: tool_name, toolCallId: tool_call_id };
    trackErrorOutcome(`${sourcePrefix}agent`, metadata, classification);
  }
}

/** Whoever has gone on has read what went wrong before. */
function forgetReadError(event: ConversationEvent): void {
  const { errorMessage, removeErrorMessage } = useErrorMessageStore.getState();
  if (errorMessage === null || !isGoingOn(event)) return;
  const { events } = useEventStore.getState();
  // One that came late may be older than the error.
  const isOfEvent = events.findLast(
    (other) => isErrorEvent(other) && other.detail === errorMessage,
  );
  if (isOfEvent && !findStandingError(events)) removeErrorMessage();
}

/** The server has the user's message: the one that waited for this goes, and so does its draft. */
export function confirmUserMessage(event: ConversationEvent, conversationId: string): void {
  if (!isUserMessageEvent(event)) return;
  const text = concatenateTextParts(event.llm_message.content);
  const { consumeMatchingPendingMessage } = usePendingMessageStore.getState();
  const confirmed = consumeMatchingPendingMessage(conversationId, text, event);
  if (confirmed) clearConfirmedDraft(conversationId, confirmed);
}

function storeMetrics(event: ConversationEvent, conversationId: string): void {
  const metrics = isStatsUpdate(event) && aggregateConversationMetrics(event.value);
  if (metrics) useMetricsStore.getState().setMetrics(metrics, conversationId);
}

const isGoalStatus = (value: unknown): value is GoalStatusValue =>
  isRecord(value) && typeof value.active === "boolean";

export function storeGoalStatus(event: ConversationEvent, conversationId: string): void {
  if (!isGoalUpdate(event) || !isGoalStatus(event.value)) return;
  useGoalStore.getState().setStatus(conversationId, event.value);
}

type SharedEffectsContext = {
  /** The open conversation. */
  conversationId: string | null;
  /** The one that the event belongs to. */
  sourceConversationId: string | null;
  sourcePrefix: "" | "planning_";
  isReplay?: boolean;
};

/** What follows alike from an event of the open conversation and of its planning conversation. */
export function runSharedEventEffects(
  event: ConversationEvent,
  context: SharedEffectsContext,
): void {
  const { conversationId, sourceConversationId, sourcePrefix, isReplay = false } = context;
  // Whatever arrives shows that the connection is back.
  if (!isErrorEvent(event)) useErrorMessageStore.getState().clearConnectionError();
  // Last week's error is not today's.
  if (!isReplay) reportError(event, sourcePrefix);
  forgetReadError(event);
  if (sourceConversationId) storeMetrics(event, sourceConversationId);
  if (!conversationId) return;
  confirmUserMessage(event, conversationId);
  storeGoalStatus(event, conversationId);
}
