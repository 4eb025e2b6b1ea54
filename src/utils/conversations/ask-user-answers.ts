import type { MessageEvent } from "@velquin/agent-server-client";
import type { ConversationEvent, Stored } from "#/types/conversation-event.ts";
import {
  ASK_USER_ANSWER_PREFIX,
  isAskUserAnswerEvent,
  isAskUserObservation,
} from "./chat-visibility.ts";
import { isMessageEvent } from "./event-guards.ts";
import { joinTextParts } from "./tool-record.ts";

/** What closed a question of the agent. */
export type AskUserClosure = {
  closing: ConversationEvent;
  /** The message that brought the agent the answer. */
  delivery?: Stored<MessageEvent>;
};

function isAnswerMessage(event: ConversationEvent | undefined): event is Stored<MessageEvent> {
  if (!event || !isMessageEvent(event)) return false;
  return joinTextParts(event.llm_message.content).startsWith(ASK_USER_ANSWER_PREFIX);
}

/**
 * What became of each question, by the id of its observation; open ones are missing. The next
 * question closes one, and so does a message of the user. An answer does once it is delivered.
 */
export function mapAskUserAnswers(
  events: Iterable<ConversationEvent>,
): Map<string, AskUserClosure> {
  const closures = new Map<string, AskUserClosure>();
  type Following = { closure?: AskUserClosure; delivery?: Stored<MessageEvent> };
  const ofAgent: Following = {};
  const ofPlanningAgent: Following = {};

  for (const event of [...events].reverse()) {
    const following = event.isFromPlanningAgent ? ofPlanningAgent : ofAgent;
    const { closure } = following;
    const isQuestion = isAskUserObservation(event);
    const isUserMessage = isMessageEvent(event) && event.source === "user";

    if (isAskUserAnswerEvent(event)) {
      const closing = closure?.closing;
      const delivery = following.delivery ?? (isAnswerMessage(closing) ? closing : undefined);
      if (delivery) {
        following.closure = { closing: event, delivery };
        following.delivery = undefined;
      }
    } else if (isQuestion || (isUserMessage && !event.sender)) {
      if (isQuestion && closure) closures.set(event.id, closure);
      following.closure = { closing: event };
      following.delivery = undefined;
    } else if (isUserMessage && isAnswerMessage(event)) {
      following.delivery = event;
    }
  }
  return closures;
}

export function getAskUserAnswerEventIds(events: Iterable<ConversationEvent>): Set<string> {
  const closings = [...mapAskUserAnswers(events).values()].map(({ closing }) => closing);
  return new Set(closings.filter(isAskUserAnswerEvent).map(({ id }) => id));
}
