/*
 * Plays the server's part for an event stream: hands it frames as text, without a socket, and
 * checks what reaches the stores and the handlers. Each test opens a conversation, connects with
 * the frames that the server would send, and may cut the line or open the conversation again. The
 * stores and the record of what was followed outlive a stream, which is what the tests of a return
 * build on. What counts is which events were acted on, which were only stored as past, and which
 * number the next connection asks for.
 */
import type { StreamFrame } from "@velquin/agent-server-client";
import { expect, onTestFinished, test, vi } from "vitest";
import { useEventStore } from "#/stores/event-store.ts";
import { followFromStart } from "#/stores/followed-conversations.ts";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { createEventStream, type EventStreamHandlers } from "./event-stream.ts";

/**
 * The place gives both the id and the time: 3 makes "event-3", three seconds after the epoch.
 * Higher places are therefore later events. `fields` comes last and can replace any of the others.
 */
const makeEvent = (place: number, fields: object = {}) =>
  ({
    id: `event-${place}`,
    timestamp: new Date(place * 1000).toISOString(),
    source: "agent",
    kind: "MessageEvent",
    ...fields,
  }) as ConversationEvent;
const makeStatus = (place: number, value: string) =>
  makeEvent(place, { kind: "ConversationStateUpdateEvent", key: "execution_status", value });
const durable = (seq: number, event = makeEvent(seq)): StreamFrame => ({
  type: "durable",
  seq,
  event,
});
/**
 * Announces what is repeated, both ends included: `sync(5, 7)` promises 5, 6 and 7. With two nulls
 * there is nothing to wait for.
 */
const sync = (from_seq: number | null, through_seq: number | null): StreamFrame => ({
  type: "sync",
  from_seq,
  through_seq,
});

/**
 * A new number for each conversation keeps the shared stores from carrying a status or a followed
 * position over from another test.
 */
let conversationCount = 0;

function openConversation() {
  conversationCount += 1;
  const conversationId = `conversation-${conversationCount}`;
  return {
    conversationId,
    /** Shows the conversation, as the page does whenever the user comes to it. */
    open(history: ReturnType<NonNullable<EventStreamHandlers["getHistory"]>> = null) {
      // Puts the history into the store before the stream exists, so that the stream meets events
      // which are already shown.
      const { clearEventsForConversation, addEvents } = useEventStore.getState();
      clearEventsForConversation(conversationId);
      addEvents(history?.events ?? []);
      const heard: string[] = [];
      const past: string[] = [];
      const stream = createEventStream(
        { conversationId, scope: "here" },
        {
          getHistory: () => history,
          onNewEvent({ id }, isPast) {
            if (!isPast) heard.push(id);
          },
          onPastLoaded: (events) => past.push(...events.map(({ id }) => id)),
        },
      );
      // Goes through JSON, because the stream takes the text of a message and parses it itself.
      const receive = (...frames: StreamFrame[]) => {
        for (const frame of frames) stream.receive(JSON.stringify(frame));
      };
      // `resume` has to come first, as it settles where to go on and gives the number to ask for.
      // That number is returned for the test to check.
      const connect = (...frames: StreamFrame[]) => {
        const { after_seq } = stream.resume();
        stream.connected();
        receive(...frames);
        return after_seq;
      };
      return {
        stream,
        heard,
        past,
        connect,
        receive,
        isReady: () => stream.state.getState().isReady,
      };
    },
    getStatus: () =>
      useExecutionStatusStore.getState().executionStatusByConversation[conversationId],
  };
}

const storedIds = () => [...useEventStore.getState().events].map(({ id }) => id);
/**
 * Both ends are included: `ids(5, 7)` gives "event-5", "event-6" and "event-7".
 */
const ids = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => `event-${from + index}`);

test("goes on after the last event without a gap, and hears each once", () => {
  const { connect, receive, stream, heard, isReady } = openConversation().open({
    events: [makeEvent(3), makeEvent(4)],
    afterSeq: 4,
  });
  // 6 is missing, so the stream isn't ready, and the last number before the gap is 5, not 7.
  expect(connect(sync(5, 7), durable(5), durable(7))).toBe(4);
  expect(isReady()).toBe(false);
  stream.disconnected();
  // Asks from 5, although 7 has arrived before. 6 closes the gap last and makes it ready; the
  // second 7 and the second 6 must not be heard again.
  expect(connect(sync(6, 8), durable(8), durable(7), durable(6), durable(6))).toBe(5);
  expect(isReady()).toBe(true);
  receive(durable(9));
  stream.disconnected();
  expect(isReady()).toBe(false);
  // Nothing has come over this connection yet, so the server's first frame is still due.
  expect(connect()).toBe(9);
  expect(stream.isAnswerDue()).toBe(true);
  receive(sync(null, null));
  expect(stream.isAnswerDue()).toBe(false);
  expect(isReady()).toBe(true);
  // Sorted, because the frames came out of order and events are heard as they are handled.
  expect(heard.toSorted()).toEqual(ids(5, 9));
  expect(storedIds()).toEqual(ids(3, 9));
});

test("stores the past without acting on it when the server could not say where to begin", () => {
  const replay = [0, 1, 2, 3].map((seq) => durable(seq));
  // The page shows event 1, but can't say which number it has. So event 0, being older, is past,
  // while 2 and 3 happened after the page was loaded and are acted on.
  const withPage = openConversation().open({ events: [makeEvent(1)], afterSeq: null });
  // The line breaks in the middle: what comes after is as old as before.
  expect(withPage.connect(sync(0, 3), ...replay.slice(0, 1))).toBe(-1);
  withPage.connect(sync(1, 3), ...replay, durable(4));
  expect(withPage.heard).toEqual(ids(2, 4));
  // Event 0 came before the break, and is handed over once, when the second connection completes
  // the replay.
  expect(withPage.past).toEqual(["event-0"]);

  const withoutPage = openConversation().open();
  // Without a page all that is replayed is past, even a frame that overtakes the `sync`. Only 4,
  // beyond the announced range, is new.
  withoutPage.connect(durable(1), sync(0, 3), ...replay, durable(4));
  expect(withoutPage.heard).toEqual(["event-4"]);
  expect(withoutPage.past.toSorted()).toEqual(ids(0, 3));
});

test("acts on what happened while the user looked elsewhere, and on nothing twice", () => {
  const conversation = openConversation();
  const history = { events: [makeEvent(0)], afterSeq: 0 };
  conversation.open(history).connect(sync(1, 2), durable(1), durable(2));
  // The cached page is as old as before; a newer one may come before the stream does.
  const back = conversation.open(history);
  // Event 3 is in the store before the stream brings it. It is heard all the same, since the
  // conversation was followed only up to 2; 1 and 2 were heard on the first visit.
  useEventStore.getState().addEvents([makeEvent(3)]);
  back.connect(sync(1, 4), ...[1, 2, 3, 4].map((seq) => durable(seq)));
  expect(back.heard).toEqual(ids(3, 4));
  expect(storedIds()).toEqual(ids(0, 4));

  // The page reaches to 5, but only 4 was followed. The lower number wins, so that the server
  // sends 5 again and it can be acted on.
  const backLater = conversation.open({ events: [makeEvent(5)], afterSeq: 5 });
  expect(backLater.connect(sync(5, 5), durable(5))).toBe(4);
  expect(backLater.heard).toEqual(ids(5, 5));
});

test("acts on all that happens in a conversation which the page has begun", () => {
  const conversation = openConversation();
  // Marks the conversation as followed from its start, so even events that the loaded history
  // shows count as unheard.
  followFromStart("here", conversation.conversationId);
  const history = { events: [makeEvent(0), makeEvent(1)], afterSeq: 1 };
  const { connect, heard } = conversation.open(history);
  expect(connect(sync(0, 1), durable(0), durable(1))).toBe(-1);
  expect(heard).toEqual(ids(0, 1));
});

test("acts on what the page has loaded anew before the stream brings it", () => {
  const { connect, receive, heard } = openConversation().open({
    events: [makeEvent(0), makeEvent(1)],
    afterSeq: -1,
  });
  // These two were shown before the stream began, and are old although the server repeats them.
  // Event 2 is loaded later, so it is still heard, but just once.
  connect(sync(0, 1), durable(0), durable(1));
  useEventStore.getState().addEvents([makeEvent(1), makeEvent(2)]);
  receive(durable(2), durable(2));
  expect(heard).toEqual(["event-2"]);
});

test("tells the status that the agent has now", () => {
  const conversation = openConversation();
  const { connect, receive } = conversation.open({ events: [], afterSeq: -1 });
  connect(sync(0, 2), durable(0, makeStatus(0, "running")));
  // The replay runs up to 2. Until it is complete, "running" may be outdated and isn't told.
  expect(conversation.getStatus()).toBeUndefined();
  // The highest number decides, not the last arrival: "idle" at 2 beats "running" at 1.
  receive(durable(2, makeStatus(2, "idle")), durable(1, makeStatus(1, "running")));
  expect(conversation.getStatus()).toBe("idle");

  const transient = (place: number): StreamFrame => ({
    type: "transient",
    event: makeEvent(place, {
      kind: "ConversationStateUpdateEvent",
      key: "full_state",
      value: { execution_status: "running" },
    }),
  });
  // The first full state after the replay leaves the status alone; the second one changes it.
  receive(transient(10));
  expect(conversation.getStatus()).toBe("idle");
  receive(transient(11));
  expect(conversation.getStatus()).toBe("running");
  // 3 arrives after 4 and is older, so it must not undo "finished".
  receive(durable(4, makeStatus(4, "finished")), durable(3, makeStatus(3, "running")));
  expect(conversation.getStatus()).toBe("finished");
});

test("shows text before the event that follows it, and survives what it can't read", () => {
  const { connect, receive, stream } = openConversation().open({ events: [], afterSeq: -1 });
  connect(sync(null, null));
  receive({ type: "item_started", item_id: "answer" });
  for (const content of ["Good ", "morning"]) {
    receive({ type: "delta", item_id: "answer", kind: "text", content });
  }
  const report = vi.spyOn(console, "error").mockReturnValue();
  onTestFinished(() => report.mockRestore());
  stream.receive("no JSON");
  expect(report).toHaveBeenCalledOnce();
  // Neither of these may leave anything in the store, or the list below would have more than two
  // entries.
  stream.receive('{"type":"news"}');
  stream.receive('{"type":"durable","seq":"1","event":{}}');
  // `makeEvent` counts in seconds, hence the division; 86,400 of them make a day.
  const tomorrow = Date.now() / 1000 + 86_400;
  receive(durable(0, makeEvent(tomorrow)));
  expect([...useEventStore.getState().uiEvents]).toMatchObject([
    { id: "answer", content: "Good morning" },
    { id: `event-${tomorrow}`, seq: 0 },
  ]);
  // The answer never became an event, so its text goes with the connection and just the stored
  // event is left.
  stream.disconnected();
  expect([...useEventStore.getState().uiEvents]).toHaveLength(1);
});
