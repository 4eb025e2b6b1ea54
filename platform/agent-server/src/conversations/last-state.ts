import { GoalState } from "../agent/goal-update.ts";
import type { EventFeed } from "./event-feed.ts";

/** What the history last told about a part of the conversation's state. */
export function lastState({ events }: Pick<EventFeed, "events">, key: string): unknown {
  const update = events.findLast(
    (event) => event.kind === "ConversationStateUpdateEvent" && event.key === key,
  );
  return update && "value" in update ? update.value : undefined;
}

export function lastGoal(feed: Pick<EventFeed, "events">): GoalState | undefined {
  return GoalState.safeParse(lastState(feed, "goal")).data;
}
