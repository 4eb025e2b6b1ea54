import type { ConversationEvent } from "@velquin/agent-server-client";
import { GoalState } from "./goal-update.ts";

/** What the history last told about a part of the conversation's state. */
export function lastState(history: readonly ConversationEvent[], key: string): unknown {
  const update = history.findLast(
    (event) => event.kind === "ConversationStateUpdateEvent" && event.key === key,
  );
  return update && "value" in update ? update.value : undefined;
}

export function lastGoal(history: readonly ConversationEvent[]): GoalState | undefined {
  return GoalState.safeParse(lastState(history, "goal")).data;
}
