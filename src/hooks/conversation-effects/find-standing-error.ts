import type { ConversationErrorEvent } from "@velquin/agent-server-client";
import { getStateUpdateExecutionStatus } from "#/utils/conversations/stream-frames.ts";
import type { ConversationEvent, Stored } from "#/types/conversation-event.ts";
import type { ChunkedList } from "#/utils/data/chunked-list.ts";
import { isErrorEvent, isUserMessageEvent } from "#/utils/conversations/event-guards.ts";

/** Somebody has written, or set the agent to work again. */
export const isGoingOn = (event: ConversationEvent): boolean =>
  isUserMessageEvent(event) || getStateUpdateExecutionStatus(event) === "running";

/** The newest error, until the conversation goes on after it. */
export function findStandingError(
  events: ChunkedList<ConversationEvent>,
): Stored<ConversationErrorEvent> | null {
  const last = events.findLast((event) => isErrorEvent(event) || isGoingOn(event));
  return last && isErrorEvent(last) ? last : null;
}
