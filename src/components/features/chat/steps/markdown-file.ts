/*
 * Tells whether a step creates a Markdown file, from the fields of the event and, for an
 * observation, those of the action it answers.
 */
import type { ActionEvent, ToolRecord } from "@velquin/agent-server-client";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isActionEvent, isObservationEvent } from "#/utils/conversations/event-guards.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { isMarkdownPath } from "#/utils/conversations/workspace-paths.ts";
import { readText } from "#/utils/conversations/tool-record.ts";

/** Whether the step writes a new Markdown file. `action` is the one that the event answers. */
export function isMarkdownFileCreation(event: UiEvent, action?: ActionEvent): boolean {
  const records: (ToolRecord | undefined)[] = [];
  if (isActionEvent(event)) records.push(event.action);
  if (isObservationEvent(event)) records.push(event.observation, action?.action);
  const [first] = records;
  // The first non-empty value wins: the observation's own field, or else the action's.
  const find = (field: string) => records.map((record) => readText(record?.[field])).find(Boolean);
  // Other events leave the records empty, so `first` is undefined and the answer is false.
  return (
    first !== undefined &&
    getToolFamily(first) === "edit" &&
    find("command") === "create" &&
    isMarkdownPath(find("path") ?? "")
  );
}
