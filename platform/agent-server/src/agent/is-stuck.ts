import type { ConversationEvent } from "@velquin/agent-server-client";

/** How often the agent may do the same again, with the same outcome, before it counts as stuck. */
const REPEATS = 4;

/** Tells whether the newest steps since the last word of the user are one or two, over and over. */
export function isStuck(history: readonly ConversationEvent[]): boolean {
  const start = history.findLastIndex(
    (event) => event.kind === "MessageEvent" && event.source === "user",
  );
  const events = history.slice(start + 1);
  // Asked before each step, so only the steps that count are made into texts.
  const steps = events
    .filter(
      (event) =>
        event.kind === "ObservationEvent" ||
        event.kind === "AgentErrorEvent" ||
        event.kind === "MessageEvent",
    )
    .slice(-2 * REPEATS)
    .map((event) => {
      if (event.kind === "AgentErrorEvent") return event.error;
      if (event.kind === "MessageEvent") return event.llm_message.role;
      const action = events.findLast(({ id }) => id === event.action_id);
      const input = action?.kind === "ActionEvent" && action.action;
      return JSON.stringify([input, event.observation.content]);
    });
  return [1, 2].some((period) => {
    const newest = steps.slice(-REPEATS * period);
    return (
      newest.length === REPEATS * period &&
      newest.every((step, index) => step === newest[index % period])
    );
  });
}
