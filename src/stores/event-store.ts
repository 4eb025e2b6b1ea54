/*
 * Keeps the open conversation's events as two lists: the events in order of time, and the entries
 * that are shown, in order of their start. Received events pass through withEvents, which drops
 * known ids, feeds the render list and sorts what came out of order; streamed text changes the
 * render list alone. The id set and the render list are changed in place, so subscribers notice a
 * change by a new events or uiEvents list.
 */
import { create } from "zustand";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import { ChunkedList } from "#/utils/data/chunked-list.ts";
import { byStart, byTime, isEarlier, sortEnd } from "./event-order.ts";
import { createRenderList, upsertUiEvent, type RenderList } from "./render-list.ts";
import {
  abortSlot,
  appendDelta,
  clearSlots,
  openSlot,
  type StreamedDelta,
  type StreamedItem,
  type StreamOrigin,
} from "./streaming-slots.ts";

export type HistoryPagination = {
  nextPageId: string | null;
  hasMore: boolean;
  hasLoadedOlder: boolean;
};

export type LoadedPage = Omit<HistoryPagination, "hasLoadedOlder"> & {
  /** The page is older than what is loaded. */
  prepend?: boolean;
};

type EventState = {
  /** Each event once, in order. */
  events: ChunkedList<ConversationEvent>;
  /** Grows in place: ask it, don't watch it. */
  eventIds: ReadonlySet<string>;
  /** What the conversation shows. */
  uiEvents: ChunkedList<UiEvent>;
  /** Belongs to the store: `uiEvents` in the making. */
  renderList: RenderList;
  historyPagination: HistoryPagination | null;
  loadedConversationId: string | null;
  /** The backend that the conversation was loaded from. */
  loadedConversationScope: string | null;
};

type EventActions = {
  addEvent: (event: ConversationEvent) => void;
  addEvents: (events: readonly ConversationEvent[], page?: LoadedPage) => void;
  clearEventsForConversation: (conversationId: string | null, scope?: string | null) => void;
  openStreamingSlot: (item: StreamedItem, origin?: StreamOrigin) => void;
  appendStreamingDeltas: (deltas: readonly StreamedDelta[], origin?: StreamOrigin) => void;
  abortStreamingSlot: (itemId: string, attempt?: number) => void;
  clearStreamingSlots: (isFromPlanningAgent?: boolean) => void;
};

/** Made anew for each conversation, since ids and render list grow in place. */
const createEmptyState = (): EventState => ({
  events: ChunkedList.from(),
  eventIds: new Set(),
  uiEvents: ChunkedList.from(),
  renderList: createRenderList(),
  historyPagination: null,
  loadedConversationId: null,
  loadedConversationScope: null,
});

type Order = "as they come" | "by time" | "by time, new ones first";

/** The state without what it has already; null when that is all. */
function withEvents(state: EventState, batch: readonly ConversationEvent[], order: Order) {
  const { renderList } = state;
  const eventIds = state.eventIds as Set<string>;
  const added = new Map<UiEvent, number>();
  let { events } = state;
  for (const event of batch) {
    // The first event with an id wins, also within the batch. A later one isn't merged or
    // compared.
    if (eventIds.has(event.id)) continue;
    // Pages of history come unchecked.
    if (event.id) eventIds.add(event.id);
    added.set(event, added.size);
    events = events.append(event);
    upsertUiEvent(renderList, event);
  }
  if (added.size === 0) return null;

  // Appending is enough for "as they come": addEvent picks it only if the event isn't earlier than
  // the last of either list.
  if (order !== "as they come") {
    const isOlderPage = order === "by time, new ones first";
    // Known events share the rank after the new ones. With 2 new events these have 0 and 1 and the
    // known ones 2, so at equal times the older page goes first and the known ones keep their
    // order.
    const getRank = (event: UiEvent) => added.get(event) ?? added.size;
    const orderOfEqual = (one: UiEvent, other: UiEvent) =>
      isOlderPage ? getRank(one) - getRank(other) : 0;
    const { entries, orderedLength } = renderList;
    // An older page is sorted from 0, as sortEnd stops its way back at an item of equal time and
    // would leave the new events behind it. Otherwise the events from before the batch are in
    // order already.
    events = sortEnd(events, isOlderPage ? 0 : state.events.length, byTime, orderOfEqual);
    renderList.entries = sortEnd(entries, isOlderPage ? 0 : orderedLength, byStart, orderOfEqual);
    renderList.orderedLength = entries.length;
  }
  return { events, uiEvents: renderList.entries };
}

/** Once an older page is there, the newest one says nothing about what comes before it. */
function getPagination(current: HistoryPagination | null, page: LoadedPage | undefined) {
  if (!page || (current?.hasLoadedOlder && !page.prepend)) return current;
  const { nextPageId, hasMore, prepend = false } = page;
  // Without a current value the first comparison is undefined against a string or null and fails,
  // so the next two never meet null. The same object is handed back for addEvents to compare by
  // identity.
  const isSame =
    current?.nextPageId === nextPageId &&
    current.hasMore === hasMore &&
    current.hasLoadedOlder === prepend;
  return isSame ? current : { nextPageId, hasMore, hasLoadedOlder: prepend };
}

/** The conversation that the page has open. */
export const useEventStore = create<EventState & EventActions>()((set) => {
  const changeRenderList = (change: (list: RenderList, eventIds: ReadonlySet<string>) => void) =>
    set((state) => {
      const { renderList, eventIds } = state;
      // A change has to put a new list into entries, as its identity alone tells whether anything
      // happened.
      change(renderList, eventIds);
      const uiEvents = renderList.entries;
      return uiEvents === state.uiEvents ? state : { uiEvents };
    });

  return {
    ...createEmptyState(),

    addEvent: (event) =>
      set((state) => {
        // Both ends are asked, as they can differ: with events ending at 4 and shown entries at 2,
        // an event of time 3 is late for the first only. On an empty list nothing is late.
        const isLate =
          isEarlier(event, state.events.at(-1)) || isEarlier(event, state.uiEvents.at(-1));
        return withEvents(state, [event], isLate ? "by time" : "as they come") ?? state;
      }),

    addEvents: (events, page) =>
      set((state) => {
        const historyPagination = getPagination(state.historyPagination, page);
        const order = page?.prepend ? "by time, new ones first" : "by time";
        const change = withEvents(state, events, order);
        // A page without new events can still move the pagination, such as an empty last page.
        if (!change && historyPagination === state.historyPagination) return state;
        return { ...change, historyPagination };
      }),

    clearEventsForConversation: (loadedConversationId, loadedConversationScope = null) =>
      set({ ...createEmptyState(), loadedConversationId, loadedConversationScope }),

    openStreamingSlot: (item, origin = {}) =>
      changeRenderList((list, eventIds) => {
        // The finished event has the same id as its slot. Once it is there, a delayed opening must
        // not add a second entry.
        if (!eventIds.has(item.item_id)) openSlot(list, item, origin);
      }),

    appendStreamingDeltas: (deltas, origin = {}) =>
      changeRenderList((list, eventIds) => {
        for (const delta of deltas) {
          if (!eventIds.has(delta.item_id)) appendDelta(list, delta, origin);
        }
      }),

    abortStreamingSlot: (itemId, attempt) =>
      changeRenderList((list) => abortSlot(list, itemId, attempt)),

    clearStreamingSlots: (isFromPlanningAgent = false) =>
      changeRenderList((list) => clearSlots(list, { isFromPlanningAgent })),
  };
});
