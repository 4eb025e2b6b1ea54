import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isBashActionEvent, isBashObservationEvent } from "#/utils/conversations/event-guards.ts";
import { joinTextParts, readText } from "#/utils/conversations/tool-record.ts";

export const isTerminalEvent = (event: ConversationEvent): boolean =>
  isBashActionEvent(event) || isBashObservationEvent(event);

const INTERPRETER_MARKER = "[Python Interpreter: ";

/** Some shells end each output with the interpreter that they would use. */
function stripInterpreterMarker(text: string): string {
  const start = text.indexOf(INTERPRETER_MARKER);
  if (start < 0) return text;
  const path = start + INTERPRETER_MARKER.length;
  return text.indexOf("]", path) > path ? text.slice(0, start).trim() : text;
}

function toLines(text: string): string {
  const lines = stripInterpreterMarker(text.trim());
  return lines && `${lines}\n`;
}

/** A command behind its prompt, or what a command has printed. */
function toTerminalText(event: ConversationEvent): string {
  if (isBashActionEvent(event)) return `$ ${toLines(readText(event.action.command))}`;
  return isBashObservationEvent(event) ? toLines(joinTextParts(event.observation.content)) : "";
}

/**
 * The texts of the newest events, as far as a terminal can keep them. A long conversation has printed
 * many times of that, and writing it all would only keep the reader waiting.
 */
export function listTerminalTexts(
  events: readonly ConversationEvent[],
  { maxLines, maxLength }: { maxLines: number; maxLength: number },
): string[] {
  const texts: string[] = [];
  let lines = maxLines;
  let length = maxLength;
  for (const event of events.toReversed()) {
    if (lines <= 0 || length <= 0) break;
    const text = toTerminalText(event);
    let start = text.length;
    for (; start > 0 && lines > 0; lines -= 1) {
      // Each line ends with its line feed, before which the search begins.
      start = text.lastIndexOf("\n", start - 2) + 1;
    }
    const end = text.slice(Math.max(start, text.length - length));
    texts.push(end);
    length -= end.length;
  }
  return texts.reverse();
}
