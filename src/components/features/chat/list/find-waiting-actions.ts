import type { AcpToolCallEvent, ActionEvent } from "@velquin/agent-server-client";
import type { ConversationEvent, Stored } from "#/types/conversation-event.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isAgentErrorEvent,
  isObservationEvent,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import type { ChunkedList } from "#/utils/data/chunked-list.ts";

export type WaitingAction = Stored<ActionEvent> | Stored<AcpToolCallEvent>;

/**
 * What the agent wants to do and has not done, in its order. A model may ask for several actions at
 * once, and one answer then holds for all of them. An external agent asks for one call at a time.
 */
export function findWaitingActions(events: ChunkedList<ConversationEvent>): WaitingAction[] {
  const settled = new Set<string>();
  const waiting: Stored<ActionEvent>[] = [];
  for (let index = events.length - 1; index >= 0; index -= 1) {
    const event = events.at(index);
    if (!event) break;
    // It works in a conversation of its own, and asks nobody.
    if (event.isFromPlanningAgent) continue;
    const isAsked = isACPToolCallEvent(event) && event.status === "pending";
    if (isAsked && waiting.length === 0) return [event];
    if (isObservationEvent(event) || isUserRejectionEvent(event)) settled.add(event.action_id);
    else if (isAgentErrorEvent(event)) settled.add(event.tool_call_id);
    else if (isActionEvent(event)) {
      // The agent goes on only when all that it asked for before is settled.
      if (settled.has(event.id) || settled.has(event.tool_call_id)) break;
      waiting.unshift(event);
    }
  }
  return waiting;
}
