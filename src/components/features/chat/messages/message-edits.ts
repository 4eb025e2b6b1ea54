import { useEventStore } from "#/stores/event-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";

type EditedTexts = ReadonlyMap<string, string>;

/** By list of events, so that all rows that draw at once share one pass. */
const textsByEvents = new WeakMap<Iterable<ConversationEvent>, EditedTexts>();

/** What edited messages say now, by the ids of the messages. */
function getEditedMessageTexts(events: Iterable<ConversationEvent>): EditedTexts {
  const known = textsByEvents.get(events);
  if (known) return known;
  const texts = new Map<string, string>();
  for (const event of events) {
    if (event.kind === "MessageEditEvent") texts.set(event.target_event_id, event.text);
  }
  textsByEvents.set(events, texts);
  return texts;
}

/** None for a message that nobody has changed. */
export const useEditedMessageText = (eventId: string): string | undefined =>
  useEventStore(({ events }) => getEditedMessageTexts(events).get(eventId));
