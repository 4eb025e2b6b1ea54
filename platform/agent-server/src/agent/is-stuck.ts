import type { ConversationEvent } from "@velquin/agent-server-client";

/** How often the agent may do the same again, with the same outcome, before it counts as stuck. */
const REPEATS = 4;

/** Tells whether the newest steps since the last word of the user are one or two, over and over. */
export function isStuck(history: readonly ConversationEvent[]): boolean {
  const start = history.findLastIndex(
    (event) => event.kind === "MessageEvent" && event.source === "user",
  );
  const actions = new Map<string, string>();
  const steps: string[] = [];
  for (const event of history.slice(start + 1)) {
    if (event.kind === "ActionEvent") actions.set(event.id, JSON.stringify(event.action));
    if (event.kind === "ObservationEvent") {
      steps.push(`${actions.get(event.action_id)} ${JSON.stringify(event.observation.content)}`);
    }
    if (event.kind === "AgentErrorEvent") steps.push(event.error);
    if (event.kind === "MessageEvent") steps.push(event.llm_message.role);
  }
  return [1, 2].some((period) => {
    const newest = steps.slice(-REPEATS * period);
    return (
      newest.length === REPEATS * period &&
      newest.every((step, index) => step === newest[index % period])
    );
  });
}
