import { useMemo } from "react";
import { useEventStore } from "#/stores/event-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isTaskTrackerObservation } from "#/utils/conversations/event-guards.ts";
import { readTasks, type Task } from "#/utils/conversations/task-list.ts";
import { createNewestFinder } from "#/utils/data/newest-finder.ts";

type TrackerEvent = Extract<ConversationEvent, { observation: unknown }>;

// There is one store of events, so all that ask share the answer.
const findNewestPlan = createNewestFinder(
  (event: ConversationEvent): event is TrackerEvent =>
    isTaskTrackerObservation(event) && event.observation.command === "plan",
);

/** What the agent has set itself to do in the open conversation. */
export function useTaskList(): { taskList: Task[]; hasTaskList: boolean } {
  const newest = useEventStore((store) => findNewestPlan(store.events));
  const taskList = useMemo(() => (newest ? readTasks(newest.observation) : []), [newest]);
  return { taskList, hasTaskList: taskList.length > 0 };
}
