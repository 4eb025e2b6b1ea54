/*
 * Draws one conversation event by testing its kind in a fixed order and handing it to the
 * component of the first match. Goals, errors, hooks, plans, finish calls and thoughts leave
 * early; the remaining tool events share one general step view, and messages and streamed text
 * share the last branch. An event that matches nothing draws nothing. The plan's text comes from
 * the conversation store, not from the event.
 */
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import type { GoalStatusValue } from "#/stores/goal-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import {
  isMissingFunctionCallNudge,
  isModelSwitchObservation,
} from "#/utils/conversations/chat-visibility.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isAgentErrorEvent,
  isGoalUpdate,
  isHookExecutionEvent,
  isMessageEvent,
  isObservationEvent,
  isPlanningFileEditorObservation,
  isStreamingDeltaEvent,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { AgentErrorEventMessage } from "../messages/agent-error-message.tsx";
import { ChatMessageEvent } from "../messages/chat-message-event.tsx";
import { CollapsibleThinking } from "../messages/collapsible-thinking.tsx";
import { CorrectiveNudgeMessage } from "../messages/corrective-nudge-message.tsx";
import { FinishMessage } from "../messages/finish-message.tsx";
import { GoalStatusMessage } from "../messages/goal-status-message.tsx";
import { HookExecutionMessage } from "../messages/hook-execution-message.tsx";
import { PlanPreviewRow } from "../messages/plan-preview.tsx";
import { ToolEventMessage } from "../messages/tool-event-message.tsx";
import { createSkillReadyEvent, hasSkillKnowledge } from "../steps/skill-ready.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import type { Action } from "./group-conversation-rows.ts";

function PlanMessage({ isLastMessage }: { isLastMessage: boolean }) {
  const { conversationId } = useOptionalConversationId();
  const planContent = useConversationStore((store) => store.planContent);
  // All hooks run before the early return below, as React needs the same hooks in the same order
  // on every render.
  const { curAgentState } = useAgentState();
  const isMainAgentRunning =
    curAgentState === AgentState.RUNNING || curAgentState === AgentState.LOADING;
  // The store has the plan of the open conversation, and nobody else's.
  if (!conversationId) return null;
  return (
    <PlanPreviewRow
      planContent={planContent}
      isLastMessage={isLastMessage}
      isMainAgentRunning={isMainAgentRunning}
    />
  );
}

/** One event, drawn by its kind. Thoughts and reasoning stand in rows of their own. */
export function EventMessage({
  event,
  action,
  isLastMessage,
}: {
  event: UiEvent;
  /** The action that the event answers. */
  action?: Action;
  /**
   * Matters to the plan preview alone; the other branches ignore it.
   */
  isLastMessage: boolean;
}) {
  const { isFromPlanningAgent } = event;
  if (isGoalUpdate(event)) {
    return <GoalStatusMessage status={event.value as GoalStatusValue} eventId={event.id} />;
  }
  if (isAgentErrorEvent(event)) return <AgentErrorEventMessage event={event} />;
  if (isHookExecutionEvent(event)) return <HookExecutionMessage event={event} />;
  // Must come before the general step branch, which takes observations too and would draw the plan
  // as a plain tool result.
  if (isPlanningFileEditorObservation(event)) return <PlanMessage isLastMessage={isLastMessage} />;
  // The note of the switch follows.
  if (isModelSwitchObservation(event)) return null;
  // Just finish and think calls leave here. Any other action falls through to the step view below.
  if (isActionEvent(event)) {
    const family = getToolFamily(event.action);
    if (family === "finish") {
      return <FinishMessage event={event} isFromPlanningAgent={isFromPlanningAgent} />;
    }
    if (family === "think") {
      return <CollapsibleThinking content={readText(event.action.thought)} />;
    }
  }
  const isStep =
    isACPToolCallEvent(event) ||
    isActionEvent(event) ||
    isObservationEvent(event) ||
    isUserRejectionEvent(event);
  if (isStep) return <ToolEventMessage event={event} correspondingAction={action} />;
  const isMessage = isMessageEvent(event);
  // Past this line the event is a message or streamed text, and isMessage tells which.
  if (!isMessage && !isStreamingDeltaEvent(event)) return null;
  if (isMessage && isMissingFunctionCallNudge(event)) {
    return <CorrectiveNudgeMessage event={event} />;
  }
  // Streamed text and the finished message return the same element at the same place, so React
  // updates what stands there when one replaces the other under the same id. A branch for each
  // would remount the answer.
  return (
    <>
      <ChatMessageEvent event={event} suppressReasoning isFromPlanningAgent={isFromPlanningAgent} />
      {isMessage && hasSkillKnowledge(event) && (
        <ToolEventMessage event={createSkillReadyEvent(event)} />
      )}
    </>
  );
}
