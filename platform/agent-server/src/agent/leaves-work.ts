import type { ConversationEvent } from "@velquin/agent-server-client";

/** Tells whether the agent has the next move: it has not closed its turn since it was last told something. */
export function leavesWork(history: readonly ConversationEvent[]): boolean {
  const index = history.findLastIndex(
    (event) =>
      event.kind === "MessageEvent" || event.kind === "AgentErrorEvent" || "tool_call_id" in event,
  );
  const last = history[index];
  if (last?.kind === "MessageEvent") {
    return last.llm_message.role === "user" || history.slice(index).some(isStop);
  }
  if (last?.kind === "ObservationEvent") return last.observation.kind !== "FinishObservation";
  return last !== undefined;
}

/** What stands before it may have been cut off in the middle of a sentence. */
export function isStop(event: ConversationEvent): boolean {
  return (
    event.kind === "ConversationStateUpdateEvent" &&
    event.key === "execution_status" &&
    event.value === "paused"
  );
}
