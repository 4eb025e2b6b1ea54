import type { UiEvent } from "#/types/conversation-event.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isObservationEvent,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import type { ConversationRow, GroupRow } from "./group-conversation-rows.ts";

/*
 * A row keeps its key while its events come and go: when an observation takes the place of its action,
 * when a run grows, when older events appear above it. The virtual list finds its measured rows by
 * these keys, the reader's place is held by them, and what was opened stays open. Change one and all
 * of that is lost for it.
 */

/**
 * The same for a tool's call and for its result. Not by the model's name for the call: some models
 * count their calls anew with every answer.
 */
export function getEventKey(event: UiEvent): string {
  if (isActionEvent(event)) return `call:${event.id}`;
  if (isACPToolCallEvent(event)) return `call:${event.tool_call_id}`;
  const isAnswer = isObservationEvent(event) || isUserRejectionEvent(event);
  return isAnswer && event.action_id ? `call:${event.action_id}` : String(event.id);
}

function getFirstStepKey(event: UiEvent): string {
  if (isObservationEvent(event) || isUserRejectionEvent(event)) return event.action_id || event.id;
  return isACPToolCallEvent(event) ? getEventKey(event) : String(event.id);
}

function getGroupKey({ session, reasoning, steps, startIndex }: GroupRow): string {
  if (session) return session.id;
  const [firstThought] = reasoning;
  if (firstThought && firstThought.index <= startIndex) return firstThought.id;
  const [first] = steps;
  return first ? getFirstStepKey(first.event) : `group-${startIndex}`;
}

/** The key of a group, then those that it may have had before its first steps were loaded. */
export const getGroupKeys = (group: GroupRow): string[] => [
  getGroupKey(group),
  ...group.reasoning.map(({ id }) => id),
  ...group.steps.map(({ event }) => getFirstStepKey(event)),
];

export function getRowKey(row: ConversationRow): string {
  if (row.kind === "single") return `single-${getEventKey(row.event)}`;
  if (row.kind === "thought") return `thought-${row.action.id}`;
  return `group-${getGroupKey(row)}`;
}
