import type { ConversationEvent } from "@velquin/agent-server-client";

/** Tells whether the agent has the next move: it has not closed its turn since it was last told something. */
export function leavesWork(history: readonly ConversationEvent[]): boolean {
  const index = history.findLastIndex(
    (event) =>
      event.kind === "MessageEvent" || event.kind === "AgentErrorEvent" || "tool_call_id" in event,
  );
  const last = history[index];
  if (last?.kind === "MessageEvent") {
    return last.llm_message.role === "user" || wasCutOff(history, index);
  }
  if (last?.kind === "ObservationEvent") return last.observation.kind !== "FinishObservation";
  return last !== undefined;
}

/**
 * Tells whether the agent has been stopped in its work since then, or has failed in it, perhaps in the
 * middle of a sentence. The user can also stop one that rests.
 */
export function wasCutOff(history: readonly ConversationEvent[], since: number): boolean {
  let status: unknown;
  return history.some((event, index) => {
    if (event.kind !== "ConversationStateUpdateEvent" || event.key !== "execution_status") {
      return false;
    }
    const wasAtWork = status === "running" || status === "waiting_for_confirmation";
    status = event.value;
    return index >= since && wasAtWork && (status === "paused" || status === "error");
  });
}
