import type { ActionEvent, ThinkingBlock } from "@velquin/agent-server-client";
import type { Stored, UiEvent } from "#/types/conversation-event.ts";
import {
  isActionEvent,
  isObservationEvent,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { joinTextParts, readText } from "#/utils/conversations/tool-record.ts";

type Action = Stored<ActionEvent>;
export type ActionMap = ReadonlyMap<string, Action>;

export function buildActionMap(events: Iterable<UiEvent>): Map<string, Action> {
  const actions = new Map<string, Action>();
  for (const event of events) if (isActionEvent(event)) actions.set(event.id, event);
  return actions;
}

/** What the agent said along with the action. Some models say their last words in the call once more. */
export function getThoughtText({ thought, action }: ActionEvent): string {
  const text = joinTextParts(thought);
  const isRepeated =
    getToolFamily(action) === "finish" && text.trim() === readText(action.message).trim();
  return isRepeated ? "" : text;
}

/** Of an action, or of the message inside a message event. */
export function getReasoningText(source: {
  reasoning_content?: string | null;
  thinking_blocks?: ThinkingBlock[];
}): string {
  const reasoning = readText(source.reasoning_content);
  const blocks: unknown = source.thinking_blocks;
  if (reasoning || !Array.isArray(blocks)) return reasoning;
  return blocks
    .flatMap((block) => (block?.type === "thinking" ? readText(block.thinking) : []))
    .join("\n\n");
}

const THINK_START = "<think>";
const THINK_END = "</think>";

/** Some models write their reasoning into the message itself, at its beginning. */
export function splitThinkTag(
  text: string,
  isStreaming: boolean,
): { reasoning: string; message: string } {
  const start = text.trimStart();
  if (!start.startsWith(THINK_START)) return { reasoning: "", message: text };
  const thoughts = start.slice(THINK_START.length);
  const end = thoughts.indexOf(THINK_END);
  if (end >= 0) {
    const message = thoughts.slice(end + THINK_END.length);
    return { reasoning: thoughts.slice(0, end).trim(), message: message.trim() };
  }
  return isStreaming
    ? { reasoning: thoughts.trim(), message: "" }
    : { reasoning: "", message: text };
}

function findAction(id: string, events: Iterable<UiEvent>): Action | undefined {
  for (const event of events) if (event.id === id && isActionEvent(event)) return event;
}

/** The action whose thought is shown with the event. Without a map the events are searched. */
export function getThoughtActionFor(
  event: UiEvent,
  events: Iterable<UiEvent>,
  actionById?: ActionMap,
): Action | undefined {
  let action: Action | undefined;
  if (isActionEvent(event)) action = event;
  else if (isObservationEvent(event) || isUserRejectionEvent(event)) {
    action = actionById ? actionById.get(event.action_id) : findAction(event.action_id, events);
  }
  return action && getThoughtText(action).trim() ? action : undefined;
}
