import type { AskUserAnswerEvent, MessageEvent } from "@velquin/agent-server-client";
import { CHILD_CONVERSATION_RESULT_PREFIX } from "#/constants/child-conversation.ts";
import { SECRET_REQUEST_RESULT_PREFIX } from "#/constants/secret-request.ts";
import type { Stored, UiEvent } from "#/types/conversation-event.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isAgentErrorEvent,
  isConversationStateUpdateEvent,
  isGoalUpdate,
  isHookExecutionEvent,
  isMessageEvent,
  isObservationEvent,
  isStreamingDeltaEvent,
  isUserMessageEvent,
  isUserRejectionEvent,
} from "./event-guards.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getToolFamily, type ToolFamily } from "./tool-families.ts";
import { joinTextParts } from "./tool-record.ts";

/** Begins the message that brings the agent the user's answer. */
export const ASK_USER_ANSWER_PREFIX = "[Answer to your question";

/** How messages begin that were written for the agent alone. */
const HIDDEN_MESSAGE_PREFIXES = [
  "The goal is NOT yet complete (audit iteration",
  "Resuming a goal that was paused or interrupted.",
  CHILD_CONVERSATION_RESULT_PREFIX,
  SECRET_REQUEST_RESULT_PREFIX,
  ASK_USER_ANSWER_PREFIX,
];
/** The same where only the agent's server can have written them. */
const HIDDEN_ENVIRONMENT_PREFIXES = ["[Stop hook feedback]", "[Note to the agent]"];
const MISSING_FUNCTION_CALL_NUDGE =
  "Your last response did not include a function call or a message.";

/** Null for an answer of the agent. */
export function getUserMessageText(event: Stored<MessageEvent>): string | null {
  if (!isUserMessageEvent(event)) return null;
  return joinTextParts(event.llm_message.content);
}

const isFromEnvironment = (event: UiEvent, prefix: string) =>
  event.source === "environment" &&
  isMessageEvent(event) &&
  (getUserMessageText(event) ?? "").startsWith(prefix);

export const isMissingFunctionCallNudge = (event: UiEvent) =>
  isFromEnvironment(event, MISSING_FUNCTION_CALL_NUDGE);

const isSuccess = (event: UiEvent, family: ToolFamily) =>
  isObservationEvent(event) &&
  getToolFamily(event.observation) === family &&
  !event.observation.is_error;

export const isReactionObservation = (event: UiEvent) => isSuccess(event, "reaction");
export const isEditMessageObservation = (event: UiEvent) => isSuccess(event, "message-edit");
export const isAskUserObservation = (event: UiEvent) => isSuccess(event, "question");
/** Shown as a note, which tells of switches by the user as well. */
export const isModelSwitchObservation = (event: UiEvent) => isSuccess(event, "model");

/** Of these steps the chat shows what the agent says with them, and nothing else. */
export const isSilentStep = (event: UiEvent): boolean =>
  isActionEvent(event)
    ? getToolFamily(event.action) === "plan" || event.action.kind === "SwitchLLMAction"
    : isReactionObservation(event) || isEditMessageObservation(event);

export const isAskUserAnswerEvent = (event: UiEvent): event is Stored<AskUserAnswerEvent> =>
  event.kind === "AskUserAnswerEvent";

export function hasUserEvent(events: Iterable<UiEvent>): boolean {
  for (const { source } of events) if (source === "user") return true;
  return false;
}

/** Much of what happens is between the page, the agent and its server. */
export function isChatVisibleEvent(event: UiEvent): boolean {
  if (isConversationStateUpdateEvent(event)) {
    return isGoalUpdate(event) && isRecord(event.value) && event.value.active === false;
  }
  if (isMessageEvent(event)) {
    const text = getUserMessageText(event);
    const isHidden = HIDDEN_MESSAGE_PREFIXES.some((prefix) => text?.startsWith(prefix));
    const isNote = HIDDEN_ENVIRONMENT_PREFIXES.some((prefix) => isFromEnvironment(event, prefix));
    return !isHidden && !isNote;
  }
  if (isStreamingDeltaEvent(event)) return Boolean(event.content || event.reasoning_content);
  return [
    isActionEvent,
    isObservationEvent,
    isUserRejectionEvent,
    isAgentErrorEvent,
    isHookExecutionEvent,
    isACPToolCallEvent,
  ].some((isShown) => isShown(event));
}

/** Whether notes of model switches may follow it. */
export const isModelSwitchAnchor = (event: UiEvent) =>
  isChatVisibleEvent(event) && !isSilentStep(event);
