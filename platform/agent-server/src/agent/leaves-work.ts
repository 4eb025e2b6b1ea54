import type { ConversationEvent } from "@velquin/agent-server-client";

/** Tells whether the agent has the next move: it has not closed its turn since it was last told something. */
export function leavesWork(history: readonly ConversationEvent[]): boolean {
  const last = history.findLast(
    (event) =>
      event.kind === "MessageEvent" || event.kind === "AgentErrorEvent" || "tool_call_id" in event,
  );
  if (last?.kind === "MessageEvent") return last.llm_message.role === "user";
  if (last?.kind === "ObservationEvent") return last.observation.kind !== "FinishObservation";
  return last !== undefined;
}
