import type {
  ConversationEvent,
  StreamingDeltaEvent,
  UiEvent,
} from "#/types/conversation-event.ts";
import { ChunkedList } from "#/utils/data/chunked-list.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isObservationEvent,
  isStreamingDeltaEvent,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import { isEarlier, keepStart } from "./event-order.ts";

/**
 * What the conversation shows: each tool call has one entry. `entries` never changes in place. The
 * rest does, and spares each event a search through all of them.
 */
export type RenderList = {
  entries: ChunkedList<UiEvent>;
  /** The entries before this one are in order. */
  orderedLength: number;
  slots: Map<string, StreamingDeltaEvent>;
  acpCalls: Map<string, ConversationEvent>;
  /** Answers by the id of a call that hasn't come yet: an older page may bring it. */
  earlyAnswers: Map<string, ConversationEvent>;
};

export const createRenderList = (): RenderList => ({
  entries: ChunkedList.from(),
  orderedLength: 0,
  slots: new Map(),
  acpCalls: new Map(),
  earlyAnswers: new Map(),
});

const findPlace = (list: RenderList, entry: UiEvent) =>
  list.entries.findLastIndex((other) => other === entry);

export function replaceEntry(list: RenderList, entry: UiEvent, replacement: UiEvent): void {
  const place = findPlace(list, entry);
  list.entries = list.entries.with(place, replacement);
  list.orderedLength = Math.min(list.orderedLength, place);
}

export function removeEntry(list: RenderList, entry: UiEvent): void {
  const place = findPlace(list, entry);
  list.entries = list.entries.replaceFrom(place, list.entries.slice(place + 1));
  list.orderedLength = Math.min(list.orderedLength, place);
}

const isThinkOrFinish = (event: UiEvent) =>
  (isActionEvent(event) && /^(Think|Finish)Action$/.test(event.action.kind)) ||
  (isObservationEvent(event) && /^(Think|Finish)Observation$/.test(event.observation.kind));

/** The call of a tool gives way to its result, or to its next state. */
function replaceCall(list: RenderList, call: UiEvent, next: UiEvent): void {
  keepStart(next, call);
  replaceEntry(list, call, next);
}

/** Gives an event its place, which may be that of the entry that it completes. */
export function upsertUiEvent(list: RenderList, event: ConversationEvent): void {
  const answer = list.earlyAnswers.get(event.id);
  if (answer) {
    list.earlyAnswers.delete(event.id);
    removeEntry(list, answer);
    upsertUiEvent(list, event);
    return upsertUiEvent(list, answer);
  }
  const slot = list.slots.get(event.id);
  if (slot) {
    list.slots.delete(event.id);
    return replaceEntry(list, slot, event);
  }
  if (isACPToolCallEvent(event)) {
    const known = list.acpCalls.get(event.tool_call_id);
    // An older page may bring an older state of the call.
    if (known && isEarlier(event, known)) {
      keepStart(known, event);
      return replaceEntry(list, known, known);
    }
    list.acpCalls.set(event.tool_call_id, event);
    if (known) return replaceCall(list, known, event);
  }
  if (isObservationEvent(event) || isUserRejectionEvent(event)) {
    if (isThinkOrFinish(event)) return;
    const call = list.entries.findLast(
      (entry) => entry.id === event.action_id && !isStreamingDeltaEvent(entry),
    );
    if (call && isUserRejectionEvent(event) && isThinkOrFinish(call)) return;
    if (call) return replaceCall(list, call, event);
    list.earlyAnswers.set(event.action_id, event);
  }
  list.entries = list.entries.append(event);
}
