/*
 * Returns a reader that remembers the events it was last given and the render list built from
 * them, so that a longer list costs only its added events.
 */
import { createRenderList, upsertUiEvent } from "#/stores/render-list.ts";
import type { ConversationEvent, UiEvent } from "#/types/conversation-event.ts";
import { isChatVisibleEvent } from "#/utils/conversations/chat-visibility.ts";
import { countSameItems, createGrowingFilter } from "#/utils/data/growing-list.ts";

/** Makes a conversation's events into what the list shows. A further page costs no more than itself. */
export function createUiEventReader() {
  const filterVisible = createGrowingFilter(isChatVisibleEvent);
  let read: readonly ConversationEvent[] = [];
  let list = createRenderList();
  return (events: readonly ConversationEvent[]): readonly UiEvent[] => {
    // Fewer shared items than were read means that earlier events have changed, so the list is
    // built anew.
    if (countSameItems(read, events) < read.length) {
      read = [];
      list = createRenderList();
    }
    for (const event of events.slice(read.length)) upsertUiEvent(list, event);
    read = events;
    return filterVisible(list.entries.toArray());
  };
}
