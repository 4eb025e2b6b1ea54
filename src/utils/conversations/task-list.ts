import { isRecord } from "#/utils/data/is-record.ts";
import { readText } from "./tool-record.ts";

export type Task = {
  title: string;
  /** "todo", "in_progress" or "done"; anything else is shown as still to do. */
  status: string;
  notes: string;
};

/** The tasks of a call or result of the task tracker, which only its "plan" command brings. */
export function readTasks({ command, task_list }: Record<string, unknown>): Task[] {
  if (command !== "plan" || !Array.isArray(task_list)) return [];
  return task_list.filter(isRecord).map(({ title, status, notes }) => ({
    title: readText(title),
    status: readText(status),
    notes: readText(notes),
  }));
}
