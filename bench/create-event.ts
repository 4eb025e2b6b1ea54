/*
 * Builds the event at one place of a made-up conversation from its index alone. The same index
 * gives the same id, time and links, so callers can create events in any order or add to a list
 * later without keeping state.
 */
import type { ConversationEvent } from "../src/types/conversation-event.ts";

/** Turns of a question, two calls at once with their results, and an answer. */
export function createEvent(index: number, text = `Message ${index}`): ConversationEvent {
  // The index at which the turn begins: 14 belongs to the turn from 12, and the remainder 2 makes
  // it the second call.
  const turn = index - (index % 6);
  const common = {
    id: `event-${index}`,
    timestamp: new Date(Date.UTC(2026, 0) + index * 1000).toISOString(),
    seq: index,
  };
  const call = (id: number) => ({ tool_name: "terminal", tool_call_id: `call-${id}` });
  switch (index - turn) {
    case 1:
    case 2:
      return {
        ...common,
        ...call(index),
        kind: "ActionEvent",
        source: "agent",
        action: { kind: "TerminalAction", command: `ls ${index}` },
        security_risk: "UNKNOWN",
        thought: [],
        thinking_blocks: [],
      };
    // Results come in the order of their calls, two places behind them: event 9 answers the call
    // of event 7, and 10 that of 8. Both tool_call_id and action_id rely on this distance.
    case 3:
    case 4:
      return {
        ...common,
        ...call(index - 2),
        kind: "ObservationEvent",
        source: "environment",
        action_id: `event-${index - 2}`,
        observation: {
          kind: "TerminalObservation",
          command: `ls ${index - 2}`,
          content: [],
          is_error: false,
        },
      };
    // Remainders 0 and 5, the question and the answer. The text parameter is used only here.
    default: {
      const isUser = index === turn;
      return {
        ...common,
        kind: "MessageEvent",
        source: isUser ? "user" : "agent",
        llm_message: {
          role: isUser ? "user" : "assistant",
          content: [{ type: "text", text }],
        },
        activated_skills: [],
        extended_content: [],
      };
    }
  }
}
