import type { StreamFrame } from "@velquin/agent-server-client";
import type { ConversationEvent } from "#/types/conversation-event.ts";

/**
 * How far a connection has come. Each begins with the events that the page has missed, and goes on
 * with what happens.
 */
export type ConnectionPhase =
  | { name: "closed" }
  /** Open, but the server hasn't said yet what it repeats. */
  | { name: "greeting" }
  /** Many events come at once, up to the one with this number. */
  | { name: "replaying"; throughSeq: number }
  /** That one has come, but the network has changed the order and some before it are missing. */
  | { name: "completing"; throughSeq: number }
  | { name: "live" };

export const CLOSED: ConnectionPhase = { name: "closed" };
export const GREETING: ConnectionPhase = { name: "greeting" };

type SyncFrame = Extract<StreamFrame, { type: "sync" }>;

export function announceReplay(phase: ConnectionPhase, frame: SyncFrame): ConnectionPhase {
  // A network may repeat what the server says once.
  if (phase.name !== "greeting") return phase;
  return { name: "replaying", throughSeq: frame.from_seq == null ? -1 : (frame.through_seq ?? -1) };
}

/** `seq` is that of an event which has just come. */
export function followReplay(phase: ConnectionPhase, seq: number): ConnectionPhase {
  const isLast = phase.name === "replaying" && seq >= phase.throughSeq;
  return isLast ? { ...phase, name: "completing" } : phase;
}

/** `reachedSeq` is the last event before the first gap. */
export function completeReplay(phase: ConnectionPhase, reachedSeq: number): ConnectionPhase {
  const isComplete = "throughSeq" in phase && reachedSeq >= phase.throughSeq;
  return isComplete ? { name: "live" } : phase;
}

export const isRepeated = (phase: ConnectionPhase, seq: number): boolean =>
  "throughSeq" in phase && seq <= phase.throughSeq;

/** Which events had happened before the user opened the conversation: nothing follows from those. */
export type ConversationPast =
  /** The page knows where to go on, so that all that the stream brings is new. */
  | { name: "known" }
  /** The server repeats from the beginning, and hasn't said how far. */
  | { name: "unbounded"; newestTime: string }
  | { name: "bounded"; newestTime: string; throughSeq: number };

export const KNOWN_PAST: ConversationPast = { name: "known" };

/** What the page has loaded may tell where the past ends, if only by time. */
export const beginWithPast = (loaded: readonly ConversationEvent[] = []): ConversationPast => ({
  name: "unbounded",
  newestTime: loaded.at(-1)?.timestamp ?? "",
});

export function boundPast(past: ConversationPast, phase: ConnectionPhase): ConversationPast {
  if (past.name !== "unbounded" || !("throughSeq" in phase)) return past;
  return { ...past, name: "bounded", throughSeq: phase.throughSeq };
}

export function isPastEvent(
  past: ConversationPast,
  { timestamp }: ConversationEvent,
  seq: number,
): boolean {
  if (past.name === "known" || (past.name === "bounded" && seq > past.throughSeq)) return false;
  return past.newestTime === "" || timestamp <= past.newestTime;
}
