import type { ConversationEvent as ServerEvent } from "@velquin/agent-server-client";

type EventMarks = {
  /** Its place in the conversation. Only events that came over the stream have one. */
  seq?: number;
  /** Set by the page on what the planning conversation's stream brings. */
  isFromPlanningAgent?: boolean;
};

/** An event as the page keeps it. */
export type Stored<Event extends ServerEvent> = Event & EventMarks;

export type ConversationEvent = Stored<ServerEvent>;

/** A message or thought that is still being written. The event with its id takes its place. */
export type StreamingDeltaEvent = {
  kind: "StreamingDeltaEvent";
  id: string;
  source: "agent";
  timestamp: string;
  content: string | null;
  reasoning_content: string | null;
  /** Counted from 1: a model call that failed begins its text anew. */
  attempt?: number;
  seq?: undefined;
  isFromPlanningAgent?: boolean;
};

/** What the list of a conversation shows. */
export type UiEvent = ConversationEvent | StreamingDeltaEvent;
