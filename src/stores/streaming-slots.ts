/*
 * Shows an agent's text while it is still being written, through a provisional entry, the slot, in
 * the render list. Opening inserts a slot or restarts it for a later attempt, deltas lengthen its
 * text, and aborting or clearing takes it out. The map finds a slot by its id and the entries find
 * it by identity, so both must hold the same object after each change. A finished event with the
 * same id later takes the slot's place in upsertUiEvent.
 */
import type { DeltaFrame, ItemStartedFrame } from "@velquin/agent-server-client";
import type { StreamingDeltaEvent, UiEvent } from "#/types/conversation-event.ts";
import { removeEntry, type RenderList } from "./render-list.ts";

export type StreamedItem = Omit<ItemStartedFrame, "type">;
export type StreamedDelta = Omit<DeltaFrame, "type">;
/** Which of a conversation's two agents writes. */
export type StreamOrigin = { isFromPlanningAgent?: boolean };

const isOfOrigin = (entry: UiEvent, { isFromPlanningAgent = false }: StreamOrigin) =>
  (entry.isFromPlanningAgent ?? false) === isFromPlanningAgent;

/** What a text follows, and the place behind it. Events of the history have no number. */
function findAnchor(
  list: RenderList,
  { anchor_seq = Infinity }: StreamedItem,
  origin: StreamOrigin,
) {
  // Goes backwards from the end. With anchor_seq 5 and entries numbered 4, 5, none, 6, the place
  // moves before 6, the unnumbered entry is the anchor for a moment, and then 5 takes over and
  // ends the search. The new slot lands between the unnumbered entry and 6.
  let place = list.entries.length;
  let anchor: UiEvent | undefined;
  for (let index = place - 1; index >= 0; index--) {
    const entry = list.entries.at(index);
    if (!entry || !isOfOrigin(entry, origin)) continue;
    const { seq } = entry;
    if (seq !== undefined && seq > anchor_seq) {
      place = index;
      // An anchor found further back in the list would now stand behind the place, so it is
      // dropped.
      anchor = undefined;
      continue;
    }
    if (!anchor || seq === anchor_seq) anchor = entry;
    // Without an anchor_seq, the agent's last entry is the anchor and the search ends there.
    if (seq !== undefined || anchor_seq === Infinity) break;
  }
  return { place, anchor };
}

function insertSlot(list: RenderList, item: StreamedItem, origin: StreamOrigin): void {
  const { place, anchor } = findAnchor(list, item, origin);
  const slot: StreamingDeltaEvent = {
    kind: "StreamingDeltaEvent",
    id: item.item_id,
    source: "agent",
    // Sorting must not part it from what it follows.
    timestamp: anchor?.timestamp || new Date().toISOString(),
    content: null,
    reasoning_content: null,
    attempt: item.attempt ?? 1,
    ...origin,
  };
  list.slots.set(slot.id, slot);
  list.entries = list.entries.replaceFrom(place, [slot, ...list.entries.slice(place)]);
  // Nothing from the new slot onwards is known to be in order any more.
  list.orderedLength = Math.min(list.orderedLength, place);
}

function updateSlot(
  list: RenderList,
  slot: StreamingDeltaEvent,
  patch: Partial<typeof slot>,
): void {
  // A copy, because entries never change in place. The id and timestamp stay the same, so
  // orderedLength can stay too.
  const updated = { ...slot, ...patch };
  const place = list.entries.findLastIndex((entry) => entry === slot);
  list.slots.set(slot.id, updated);
  list.entries = list.entries.with(place, updated);
}

function removeSlot(list: RenderList, slot: StreamingDeltaEvent): void {
  list.slots.delete(slot.id);
  removeEntry(list, slot);
}

/** A later attempt begins the text anew; an earlier one is over. */
export function openSlot(list: RenderList, item: StreamedItem, origin: StreamOrigin): void {
  const { item_id, attempt = 1 } = item;
  const slot = list.slots.get(item_id);
  if (!slot) insertSlot(list, item, origin);
  else if ((slot.attempt ?? 1) < attempt) {
    updateSlot(list, slot, { attempt, content: null, reasoning_content: null });
  }
}

export function appendDelta(list: RenderList, delta: StreamedDelta, origin: StreamOrigin): void {
  const { item_id, attempt = 1, kind, content } = delta;
  // A delta may come before its start; its slot then goes behind the agent's last entry.
  openSlot(list, { item_id, attempt }, origin);
  const slot = list.slots.get(item_id);
  // A later attempt has just raised the slot's number, so a difference here means an older delta:
  // attempt 1 adds nothing to a slot at attempt 2.
  if (!slot || slot.attempt !== attempt || content === "") return;
  const field = kind === "reasoning" ? "reasoning_content" : "content";
  updateSlot(list, slot, { [field]: (slot[field] ?? "") + content });
}

export function abortSlot(list: RenderList, id: string, attempt = Infinity): void {
  const slot = list.slots.get(id);
  // Without an attempt the slot goes whatever its number is; an abort of attempt 1 leaves a slot
  // at attempt 2 alone.
  if (slot && attempt >= (slot.attempt ?? 1)) removeSlot(list, slot);
}

export function clearSlots(list: RenderList, origin: StreamOrigin): void {
  // A Map allows deletion during iteration, and the remaining slots are still visited.
  for (const slot of list.slots.values()) {
    if (isOfOrigin(slot, origin)) removeSlot(list, slot);
  }
}
