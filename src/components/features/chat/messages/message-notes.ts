import { createContext, use } from "react";
import { useEventStore } from "#/stores/event-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";

/** By the names that the agent and its server use, in the order in which they are offered and shown. */
export const REACTION_EMOJI: ReadonlyMap<string, string> = new Map([
  ["eyes", "👀"],
  ["+1", "👍"],
  ["white_check_mark", "✅"],
  ["tada", "🎉"],
  ["thinking_face", "🤔"],
  ["heart", "❤️"],
]);

/** What came to messages later, by the ids of the messages. */
type MessageNotes = {
  /** What edited messages say now. */
  texts: ReadonlyMap<string, string>;
  /** Who reacts how, as in "+1:agent,+1:user": a row can tell by one text whether it has changed. */
  reactions: ReadonlyMap<string, string>;
};

/** By list of events, so that all rows that draw at once share one pass. */
const notesByEvents = new WeakMap<Iterable<ConversationEvent>, MessageNotes>();

function getMessageNotes(events: Iterable<ConversationEvent>): MessageNotes {
  const known = notesByEvents.get(events);
  if (known) return known;
  const texts = new Map<string, string>();
  const entries = new Map<string, Set<string>>();
  for (const event of events) {
    if (event.kind === "MessageEditEvent") texts.set(event.target_event_id, event.text);
    if (event.kind !== "ReactionEvent" || !REACTION_EMOJI.has(event.emoji)) continue;
    const ofMessage = entries.get(event.target_event_id) ?? new Set();
    entries.set(event.target_event_id, ofMessage);
    const entry = `${event.emoji}:${event.source}`;
    if (event.removed) ofMessage.delete(entry);
    else ofMessage.add(entry);
  }
  const reactions = new Map([...entries].map(([id, set]) => [id, [...set].sort().join(",")]));
  const notes = { texts, reactions };
  notesByEvents.set(events, notes);
  return notes;
}

/** The events of a conversation that is only read. Null: the open one's, which the store has. */
export const ReadEventsContext = createContext<Iterable<ConversationEvent> | null>(null);

function useMessageNote(eventId: string, note: keyof MessageNotes): string | undefined {
  const readEvents = use(ReadEventsContext);
  return useEventStore(({ events }) => getMessageNotes(readEvents ?? events)[note].get(eventId));
}

/** None for a message that nobody has changed. */
export const useEditedMessageText = (eventId: string) => useMessageNote(eventId, "texts");

/** Empty for a message that nobody reacts to. */
export const useReactionKey = (eventId: string) => useMessageNote(eventId, "reactions") ?? "";

/** Who reacts, by emoji. */
export function parseReactionKey(key: string): Map<string, Set<string>> {
  const sources = new Map<string, Set<string>>();
  for (const entry of key ? key.split(",") : []) {
    const separator = entry.lastIndexOf(":");
    const emoji = entry.slice(0, separator);
    sources.set(emoji, (sources.get(emoji) ?? new Set()).add(entry.slice(separator + 1)));
  }
  return sources;
}
