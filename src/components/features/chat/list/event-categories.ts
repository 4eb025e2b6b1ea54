/*
 * Sorts the steps of a group by the kind of work they did, to count them for a summary or to find
 * the one step that can stand for the whole group. Both leave out thoughts. A refused step is not
 * counted as work, yet it can be the single step.
 */
import type { ToolRecord } from "@velquin/agent-server-client";
import type { UiEvent } from "#/types/conversation-event.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isHookExecutionEvent,
  isObservationEvent,
  isThinkAction,
  isThinkObservation,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import type { Step } from "./group-conversation-rows.ts";

/** The texts that count what a run of steps did. Each has forms for its number and its place. */
const SUMMARY_KEYS = {
  command: "EVENT_GROUP$RAN_COMMANDS",
  read: "EVENT_GROUP$READ_FILES",
  edit: "EVENT_GROUP$MADE_EDITS",
  search: "EVENT_GROUP$RAN_SEARCHES",
  hook: "EVENT_GROUP$RAN_HOOKS",
  tool: "EVENT_GROUP$USED_TOOLS",
};
/**
 * Taken from the table, so a new category cannot be used before it has a text.
 */
type EventCategory = keyof typeof SUMMARY_KEYS;

/**
 * Looking at a file belongs to the edit family too, so the command decides: `view` counts as read
 * and `create` as edit. Families without a text of their own count as tool.
 */
function getToolCategory(record: ToolRecord): EventCategory {
  const family = getToolFamily(record);
  if (family === "edit") return record.command === "view" ? "read" : "edit";
  return family === "command" || family === "search" ? family : "tool";
}

/**
 * The action is asked before the observation, since it holds the command that tells a read from an
 * edit. The observation serves only when no action is known.
 */
function getEventCategory({ event, action }: Step): EventCategory {
  if (isHookExecutionEvent(event)) return "hook";
  if (isActionEvent(event)) return getToolCategory(event.action);
  if (action) return getToolCategory(action.action);
  return isObservationEvent(event) ? getToolCategory(event.observation) : "tool";
}

const isThought = ({ event, action }: Step): boolean =>
  isThinkAction(action ?? event) || isThinkObservation(event);

/** Each kind of work that was done once, in the order in which it first came. */
export function countEventCategories(steps: readonly Step[]): { key: string; count: number }[] {
  // A Map keeps the order of first insertion: command, search, command gives two commands, then
  // one search.
  const counts = new Map<string, number>();
  for (const step of steps) {
    if (isThought(step) || isUserRejectionEvent(step.event)) continue;
    const key = SUMMARY_KEYS[getEventCategory(step)];
    counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  return [...counts].map(([key, count]) => ({ key, count }));
}

/**
 * Hook runs are missing here, so a lone hook is summed up by its count and not by its title.
 */
const isToolStep = (event: UiEvent): boolean =>
  [isActionEvent, isObservationEvent, isUserRejectionEvent, isACPToolCallEvent].some((isKind) =>
    isKind(event),
  );

/** The only thing that happened, if it was one. */
export function getSingleStep(steps: readonly Step[]): Step | undefined {
  // [think, run] gives run, while [run, search] gives undefined. The step is returned uncopied,
  // which callers rely on to compare it by identity.
  const [first, ...others] = steps.filter((step) => !isThought(step));
  return first && others.length === 0 && isToolStep(first.event) ? first : undefined;
}
