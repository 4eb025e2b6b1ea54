/*
 * Keeps a task list without storing it anywhere itself: each `plan` call returns its list as an
 * observation, and `view` reads it back from the session's history.
 */
import { z } from "zod";
import { defineTool } from "./tool.ts";

export const taskTracker = defineTool({
  name: "task_tracker",
  kind: "TaskTracker",
  description:
    "Keeps the task list that the user sees. plan replaces the whole list, view shows it. Use it for work of several steps, and keep the status of each task true.",
  harmless: true,
  input: z.object({
    command: z.enum(["plan", "view"]),
    task_list: z
      .array(
        z.object({
          title: z.string(),
          status: z.enum(["todo", "in_progress", "done"]),
          notes: z.string().optional(),
        }),
      )
      .default([]),
  }),
  run({ command, task_list }, session) {
    // The latest plan counts, as each one replaces the whole list.
    const plan = session
      .history()
      .findLast(
        (event) =>
          event.kind === "ObservationEvent" &&
          event.observation.kind === "TaskTrackerObservation" &&
          event.observation.command === "plan",
      );
    // The check of `kind` repeats the search's condition for the type checker. A `view` before any
    // plan falls back to the input, by default an empty list, shown as "[]".
    const tasks =
      command === "view" && plan?.kind === "ObservationEvent"
        ? plan.observation.task_list
        : task_list;
    return {
      text: command === "plan" ? "The task list was updated." : JSON.stringify(tasks),
      command,
      task_list: tasks,
    };
  },
});
