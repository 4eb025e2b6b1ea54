import type { ActionEvent } from "@velquin/agent-server-client";
import type { SessionActivityEntry } from "#/stores/session-activity-store.ts";
import type { Stored, UiEvent } from "#/types/conversation-event.ts";
import { isModelSwitchObservation, isSilentStep } from "#/utils/conversations/chat-visibility.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isFinishAction,
  isHookExecutionEvent,
  isMessageEvent,
  isObservationEvent,
  isStreamingDeltaEvent,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import { getToolFamily, type ToolFamily } from "#/utils/conversations/tool-families.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { getMessageDisplayText, getMessageImageUrls } from "../messages/message-display-text.ts";
import {
  type ActionMap,
  buildActionMap,
  getReasoningText,
  getThoughtActionFor,
  splitThinkTag,
} from "../steps/event-texts.ts";
import { isMarkdownFileCreation } from "../steps/markdown-file.ts";

export type Action = Stored<ActionEvent>;

/** An event at its place among those that were grouped. */
export type Step = {
  event: UiEvent;
  index: number;
  /** The action that the event answers. */
  action?: Action;
};

/** What the agent thought before the step or message with the same place. */
type ReasoningEntry = { id: string; text: string; index: number };

export type SingleRow = { kind: "single" } & Step;
type ThoughtRow = { kind: "thought"; action: Action; index: number };
export type GroupRow = {
  kind: "group";
  steps: Step[];
  startIndex: number;
  session?: SessionActivityEntry;
  reasoning: ReasoningEntry[];
};
export type ConversationRow = SingleRow | ThoughtRow | GroupRow;

/** A group's steps and thoughts in their order: a thought stands before the step that it led to. */
export const getGroupParts = ({ reasoning, steps }: GroupRow): (ReasoningEntry | Step)[] =>
  [...reasoning, ...steps].sort((one, other) => one.index - other.index);

type Options = {
  /** Fewer steps in a row stand each for itself. */
  minSize?: number;
  sessions?: readonly SessionActivityEntry[];
  actions?: ActionMap;
  /** Goes on with the event at this place, behind the rows that were made of those before it. */
  from?: number;
  known?: readonly ConversationRow[];
};

const OWN_ROW_FAMILIES: ReadonlySet<ToolFamily> = new Set(["plan", "tasks", "question"]);

function isGroupableEvent(event: UiEvent, action: Action | undefined): boolean {
  if (isActionEvent(event)) return !isFinishAction(event) && !isMarkdownFileCreation(event);
  if (isObservationEvent(event)) {
    const isOwnRow = OWN_ROW_FAMILIES.has(getToolFamily(event.observation));
    return !isOwnRow && !isModelSwitchObservation(event) && !isMarkdownFileCreation(event, action);
  }
  if (isACPToolCallEvent(event)) return event.status !== "failed";
  if (isHookExecutionEvent(event)) return event.success || event.blocked;
  if (isUserRejectionEvent(event)) return !action || isGroupableEvent(action, undefined);
  return false;
}

/** Where the first event stands that is no older. Events are in order. */
function findTimeIndex(time: number, events: readonly UiEvent[]): number {
  let [start, end] = [0, events.length];
  while (start < end) {
    const middle = Math.floor((start + end) / 2);
    const { timestamp } = events[middle] as UiEvent;
    if (parseServerTimestamp(timestamp).getTime() >= time) end = middle;
    else start = middle + 1;
  }
  return start;
}

export function findSessionIndex(
  { kind, afterEventId, startedAt }: SessionActivityEntry,
  events: readonly UiEvent[],
): number {
  if (kind === "initialize") return events.findIndex(({ source }) => source === "user") + 1;
  const anchor = events.findLastIndex(({ id }) => id === afterEventId);
  const index = anchor < 0 ? findTimeIndex(startedAt, events) : anchor + 1;
  // The message that woke the session stands before it.
  return events[index]?.source === "user" ? index + 1 : index;
}

const joinThoughts = (...thoughts: (string | null | undefined)[]): string =>
  thoughts.filter(Boolean).join("\n\n");

/** What an agent's message says and what it thought, whether it is still being written or not. */
function readAgentMessage(event: UiEvent): { reasoning: string; isShown: boolean } | null {
  if (isStreamingDeltaEvent(event)) {
    const { reasoning, message } = splitThinkTag(event.content ?? "", true);
    return {
      reasoning: joinThoughts(event.reasoning_content, reasoning),
      isShown: message.trim() !== "",
    };
  }
  if (!isMessageEvent(event) || event.source !== "agent") return null;
  const { reasoning, message } = splitThinkTag(getMessageDisplayText(event), false);
  const thoughts = joinThoughts(getReasoningText(event.llm_message), reasoning);
  const hasImages = getMessageImageUrls(event).length > 0;
  const hasMore = message.trim() !== "" || hasImages || Boolean(event.critic_result);
  return { reasoning: thoughts, isShown: hasMore || !thoughts };
}

/**
 * Folds events into the rows that the user reads: messages, the agent's thoughts, and runs of steps
 * with their reasoning and the starts of sessions.
 */
export function groupConversationRows(
  events: readonly UiEvent[],
  {
    minSize = 2,
    sessions = [],
    actions = buildActionMap(events),
    from = 0,
    known = [],
  }: Options = {},
): ConversationRow[] {
  if (minSize < 1) throw new Error("minSize must be at least 1");
  const rows: ConversationRow[] = [];
  const shownThoughts = new Set<string>();
  for (const row of known) if (row.kind === "thought") shownThoughts.add(row.action.id);
  const starts = sessions.map((session) => ({ session, at: findSessionIndex(session, events) }));
  let run: GroupRow | null = null;

  const openRun = (startIndex: number): GroupRow =>
    (run ??= { kind: "group", steps: [], startIndex, reasoning: [] });

  function closeRun(): void {
    const closed: GroupRow | null = run;
    run = null;
    if (!closed) return;
    const { steps, session, reasoning } = closed;
    const hasMore = Boolean(session) || reasoning.length > 0;
    const [first] = steps;
    const isBlockedHook =
      steps.length === 1 && first && isHookExecutionEvent(first.event) && first.event.blocked;
    if (hasMore || (steps.length >= minSize && !isBlockedHook)) rows.push(closed);
    else rows.push(...steps.map((step): SingleRow => ({ kind: "single", ...step })));
  }

  function addReasoning(id: string, text: string, index: number): void {
    const { reasoning } = openRun(index);
    if (!reasoning.some((entry) => entry.id === id)) reasoning.push({ id, text, index });
  }

  function openSessions(index: number): void {
    for (const { session, at } of starts) {
      if (at !== index) continue;
      closeRun();
      openRun(index).session = session;
    }
  }

  /** The thoughts behind a step come before it: those that were said as a message, the rest in its run. */
  function addThoughts(event: UiEvent, action: Action | undefined, index: number): void {
    const thinker = getThoughtActionFor(event, events, actions);
    if (thinker && !shownThoughts.has(thinker.id)) {
      closeRun();
      rows.push({ kind: "thought", action: thinker, index });
      shownThoughts.add(thinker.id);
    }
    const step = isActionEvent(event) ? event : action;
    const reasoning = step && getReasoningText(step);
    if (reasoning) addReasoning(step.id, reasoning, index);
  }

  for (let index = from; index < events.length; index++) {
    const event = events[index] as UiEvent;
    openSessions(index);

    const message = readAgentMessage(event);
    if (message?.reasoning) addReasoning(event.id, message.reasoning, index);
    if (message && !message.isShown) continue;

    const action =
      isObservationEvent(event) || isUserRejectionEvent(event)
        ? actions.get(event.action_id)
        : undefined;
    addThoughts(event, action, index);
    if (isSilentStep(event)) continue;
    if (isGroupableEvent(event, action)) {
      openRun(index).steps.push({ event, index, action });
    } else {
      closeRun();
      rows.push({ kind: "single", event, index, action });
    }
  }
  openSessions(events.length);
  closeRun();
  return rows;
}
