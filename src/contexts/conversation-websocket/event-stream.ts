import type { DeltaFrame, DurableFrame, TransientFrame } from "@velquin/agent-server-client";
import { createStore } from "zustand/vanilla";
import { I18nKey } from "#/i18n/declaration.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { getFollowed } from "#/stores/followed-conversations.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isAgentEvent } from "#/utils/conversations/event-guards.ts";
import { createSeqTracker } from "#/utils/data/seq-tracker.ts";
import { createFrameBatcher } from "./frame-batcher.ts";
import { createStatusFollower } from "./status-follower.ts";
import { parseStreamFrame } from "#/utils/conversations/stream-frames.ts";
import {
  announceReplay,
  beginWithPast,
  boundPast,
  CLOSED,
  completeReplay,
  followReplay,
  GREETING,
  isPastEvent,
  isRepeated,
  KNOWN_PAST,
} from "./stream-phases.ts";

type EventStreamState = {
  /** All that the server had when this connection began has arrived. */
  isReady: boolean;
  /** The same, on any connection so far. */
  hasBeenReady: boolean;
  hasOpened: boolean;
};

/** What the page knows of a conversation without the stream. */
type LoadedHistory = { events: ConversationEvent[]; afterSeq: number | null };

type StreamedConversation = {
  conversationId: string;
  /** The backend that the conversation lives on. */
  scope: string;
  isFromPlanningAgent?: boolean;
};

export type EventStreamHandlers = {
  getHistory?: () => LoadedHistory | null;
  /** Once for each event. The past is what had happened before the user opened the conversation. */
  onNewEvent?: (event: ConversationEvent, isPast: boolean) => void;
  /** Gets the new events of the past once more, all together. */
  onPastLoaded?: (events: ConversationEvent[]) => void;
};

export type EventStream = ReturnType<typeof createEventStream>;

/** One frame that can't be read must not keep the others back. */
function survive(handle: () => void): void {
  try {
    handle();
  } catch (error) {
    console.error("Failed to parse WebSocket message as JSON:", error);
  }
}

/**
 * Brings the events of one conversation into the store, each once, whatever the network repeats,
 * reorders or cuts off. It outlives the connections and knows where the next one takes up.
 */
export function createEventStream(
  { conversationId, scope, isFromPlanningAgent = false }: StreamedConversation,
  handlers: EventStreamHandlers = {},
) {
  let latest = handlers;
  const origin = isFromPlanningAgent ? { isFromPlanningAgent } : {};
  const state = createStore<EventStreamState>(() => ({
    isReady: false,
    hasBeenReady: false,
    hasOpened: false,
  }));

  let phase = CLOSED;
  /** A message went out over the connection, and nothing has come since. */
  let isMessageUnanswered = false;
  const tracker = createSeqTracker();
  const status = createStatusFollower((value) =>
    useExecutionStatusStore.getState().setExecutionStatus(conversationId, value),
  );
  const deltas = createFrameBatcher<DeltaFrame>((batch) => {
    useEventStore.getState().appendStreamingDeltas(batch, origin);
    useErrorMessageStore.getState().clearConnectionError();
  });
  const replay = createFrameBatcher<DurableFrame>((frames) => {
    for (const frame of frames) survive(() => receiveDurable(frame));
  });

  const followed = getFollowed(scope, conversationId);
  const isReturn = followed.value !== null;
  let past = KNOWN_PAST;
  /** New to the store, but of the past: for the end of the replay. */
  let pastEvents: ConversationEvent[] = [];
  /** Shown before the stream began: old, even when the server repeats it. */
  let oldIds: ReadonlySet<string> = new Set();

  function finishReplay(): void {
    const isLive = phase.name === "live";
    phase = completeReplay(phase, tracker.value ?? -1);
    if (isLive || phase.name !== "live") return;
    status.finishReplay();
    state.setState({ isReady: true, hasBeenReady: true });
    const events = pastEvents;
    pastEvents = [];
    if (events.length > 0) latest.onPastLoaded?.(events);
  }

  function receiveDurable({ seq, event: sent }: DurableFrame): void {
    tracker.observe(seq);
    const isUnheard = followed.observe(seq);
    if (!isAgentEvent(sent)) return finishReplay();

    const event = { ...sent, ...origin, seq };
    const { addEvent, eventIds } = useEventStore.getState();
    // History that is loaded again may show it first. That must not silence it.
    const isNew = !eventIds.has(event.id) || (isUnheard && !oldIds.has(event.id));
    const isPast = !isUnheard || isPastEvent(past, event, seq);
    addEvent(event);
    status.followStored(event, seq, isRepeated(phase, seq));
    if (isNew && isPast) pastEvents.push(event);
    finishReplay();
    if (isNew) latest.onNewEvent?.(event, isPast);
  }

  function receiveTransient({ event: sent }: TransientFrame): void {
    const { addEvent, eventIds } = useEventStore.getState();
    if (!isAgentEvent(sent) || eventIds.has(sent.id)) return;
    const event = { ...sent, ...origin };
    addEvent(event);
    status.followTransient(event);
    latest.onNewEvent?.(event, false);
  }

  function routeStreamFrame(value: unknown): void {
    const frame = parseStreamFrame(value);
    if (!frame) return;
    if (frame.type === "delta") return deltas.enqueue(frame);
    // Whatever comes after a piece of text finds it in its place.
    deltas.flush();
    if (frame.type === "durable") {
      phase = followReplay(phase, frame.seq);
      if (phase.name === "replaying") return replay.enqueue(frame);
    }
    replay.flush();
    switch (frame.type) {
      case "sync":
        phase = announceReplay(phase, frame);
        past = boundPast(past, phase);
        return finishReplay();
      case "durable":
        return receiveDurable(frame);
      case "transient":
        return receiveTransient(frame);
      case "item_started":
        return useEventStore.getState().openStreamingSlot(frame, origin);
      case "item_aborted":
        return useEventStore.getState().abortStreamingSlot(frame.item_id, frame.attempt);
      case "error": {
        const { detail, code } = frame;
        // What comes of the next try shows that it is over.
        const type = detail === I18nKey.STATUS$LLM_RETRY ? "connection" : "conversation";
        return useErrorMessageStore.getState().setErrorMessage(detail, type, code);
      }
    }
  }

  function disconnected(): void {
    replay.flush();
    phase = CLOSED;
    isMessageUnanswered = false;
    status.disconnected();
    state.setState({ isReady: false });
    deltas.reset();
    // The server sends unfinished text again, from its beginning.
    useEventStore.getState().clearStreamingSlots(isFromPlanningAgent);
  }

  /** What a new connection has to ask for. */
  function resume(): { after_seq: number } {
    replay.flush();
    const history = latest.getHistory?.();
    const loaded = history?.afterSeq ?? null;
    // What happened while the user looked elsewhere may be loaded, but nothing has followed from it.
    const unheard = loaded === null ? null : Math.min(loaded, followed.value ?? loaded);
    const known = tracker.value ?? unheard;
    if (!isReturn) {
      if (tracker.value === null) oldIds = new Set(history?.events.map(({ id }) => id));
      if (known === null) past = beginWithPast(history?.events);
    }
    const after_seq = known ?? -1;
    tracker.start(after_seq);
    if (followed.value === null) followed.start(after_seq);
    return { after_seq };
  }

  function connected(): void {
    disconnected();
    phase = GREETING;
    state.setState({ hasOpened: true });
    useErrorMessageStore.getState().clearConnectionError();
  }

  function receive(text: unknown): void {
    isMessageUnanswered = false;
    survive(() => routeStreamFrame(JSON.parse(String(text))));
  }

  const hasReceivedFrame = () => phase.name !== "closed" && phase.name !== "greeting";

  return {
    state,
    update(newest: EventStreamHandlers) {
      latest = newest;
    },
    resume,
    connected,
    receive,
    disconnected,
    /** The first one says what the server repeats. */
    hasReceivedFrame,
    /** The last event before the first gap; null before the first connection. */
    getLastSeq: () => tracker.value,
    /** To be told after a message was sent: the server answers each at once. */
    expectAnswer() {
      isMessageUnanswered = true;
    },
    /** The first answer is due as soon as the connection is open. */
    isAnswerDue: () => isMessageUnanswered || !hasReceivedFrame(),
  };
}
