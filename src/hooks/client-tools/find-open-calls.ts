import type { ActionEvent } from "@velquin/agent-server-client";
import type { ConversationEvent, Stored, UiEvent } from "#/types/conversation-event.ts";
import { getUserMessageText, isChatVisibleEvent } from "#/utils/conversations/chat-visibility.ts";
import { isMessageEvent, isUserMessageEvent } from "#/utils/conversations/event-guards.ts";
import type { ChunkedList } from "#/utils/data/chunked-list.ts";

/** Neither from another agent nor from the page. */
export const isOwnMessage = (event: ConversationEvent): boolean =>
  event.source === "user" &&
  !event.isFromPlanningAgent &&
  isUserMessageEvent(event) &&
  !event.sender &&
  isChatVisibleEvent(event);

type CallKind = {
  isCall: (event: UiEvent) => event is Stored<ActionEvent>;
  /** Begins the message that answers such a call. */
  answerPrefix: string;
};

/**
 * The calls for whose answer the agent still waits. It no longer does once the user has written. An
 * answer doesn't say to which call it belongs, and counts for the first that is open.
 */
export function findOpenCalls(
  events: Pick<ChunkedList<ConversationEvent>, "findLastIndex" | "slice">,
  { isCall, answerPrefix }: CallKind,
): Stored<ActionEvent>[] {
  const open: Stored<ActionEvent>[] = [];
  for (const event of events.slice(events.findLastIndex(isOwnMessage) + 1)) {
    if (event.isFromPlanningAgent) continue;
    if (isCall(event)) open.push(event);
    if (isMessageEvent(event) && getUserMessageText(event)?.startsWith(answerPrefix)) open.shift();
  }
  return open;
}
