/*
 * Follows sent messages from the outbox to their echo, their time-out or their return to the
 * composer. Each test builds its own outbox with a scheduler driven by hand, but the event store
 * is shared: the time of its latest event sets which echoes a new message accepts, so it is
 * emptied before each test.
 */
import { beforeEach, expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { registerConversationAlias } from "./conversation-aliases.ts";
import { useEventStore } from "./event-store.ts";
import { createPendingMessageStore } from "./pending-message-store.ts";

/** With time-outs that pass when the test says so. */
function openStore() {
  const timeouts: (() => void)[] = [];
  const store = createPendingMessageStore((task) => timeouts.push(task));
  const { enqueuePendingMessage, consumeMatchingPendingMessage, ...actions } = store.getState();
  return {
    ...actions,
    enqueuePendingMessage,
    send: (text: string, conversationId = "a") => enqueuePendingMessage({ conversationId, text }),
    /** Gives the id of the message that the echo confirms. */
    echo: (id: string, text: string, minute = 1) =>
      consumeMatchingPendingMessage("a", text, event(id, minute))?.id,
    // Empties the list before running the tasks, so each runs once. A task whose message has been
    // replaced or removed since does nothing.
    passTime: () => timeouts.splice(0).forEach((task) => task()),
    getStatuses: () => store.getState().pendingMessages.map(({ status }) => status),
  };
}

const event = (id: string, minute: number) =>
  ({ id, timestamp: `2026-01-01T00:0${minute}:00.000001`, source: "user" }) as ConversationEvent;

// Also makes "a" the open conversation; for one that isn't open, messages get no lower bound for
// the time of their echo.
beforeEach(() => useEventStore.getState().clearEventsForConversation("a"));

test("each echo confirms the oldest message of its text, once", () => {
  const { send, echo, getStatuses } = openStore();
  const first = send("yes");
  expect(first).toMatch(/^pending-\d{13}-[0-9a-z]{8}$/);
  const second = send(" yes\n");
  send("no");
  send("yes", "b");
  // The repeated event "1" is known as used, "2" fits the second message once both texts are
  // trimmed, and "3" finds only the "yes" of conversation "b", which it can't confirm.
  expect([echo("1", "yes"), echo("1", "yes"), echo("2", "yes"), echo("3", "yes")]).toEqual([
    first,
    undefined,
    second,
    undefined,
  ]);
  expect(getStatuses()).toHaveLength(2);
});

test("what the conversation had before a message is not its echo", () => {
  const { send, echo } = openStore();
  useEventStore.getState().addEvent(event("old", 5));
  const id = send("again");
  // The message was sent after minute 5, and its echo must be strictly later: 4 and 5 are refused,
  // 6 is taken.
  expect([echo("0", "again", 4), echo("old", "again", 5), echo("new", "again", 6)]).toEqual([
    undefined,
    undefined,
    id,
  ]);
});

test("echoes of one text may come in any order", () => {
  const { send, echo } = openStore();
  const first = send("yes");
  useEventStore.getState().addEvent(event("answer", 3));
  const second = send("yes");
  // The event of minute 4 fits both messages and goes to the one sent after minute 3. That leaves
  // the first, which has no lower bound, for the event of minute 2.
  expect([echo("2", "yes", 4), echo("1", "yes", 2)]).toEqual([second, first]);
});

test("a message without an echo fails, and can be sent again", () => {
  const { send, echo, passTime, getStatuses, markPendingMessageError, markPendingMessageSending } =
    openStore();
  const id = send("Hello");
  markPendingMessageError(id, "Offline");
  markPendingMessageSending(id);
  const other = send("Hello");
  // Three tasks run. The first finds its message replaced by the retry and does nothing; the other
  // two mark a failure each.
  passTime();
  expect(getStatuses()).toEqual(["error", "error"]);
  markPendingMessageSending(other);
  // A message being sent is preferred to a failed one, so the retried one goes first. The failed
  // one still accepts the second echo.
  expect([echo("1", "Hello"), echo("2", "Hello")]).toEqual([other, id]);
});

test("a start's message waits for as long as the start takes, then belongs to the conversation", () => {
  const { send, echo, passTime, getStatuses, ...store } = openStore();
  const started = ["one", "two", "three", "four"].map((text) => send(text, "task-1"));
  store.returnPendingMessage(started[3] ?? "");
  // Nothing is scheduled for messages under a start's id, so no time-out can fail them here.
  passTime();
  expect(getStatuses()).toEqual(["sending", "sending", "sending", "returned"]);

  expect(echo("1", "one")).toBeUndefined();
  registerConversationAlias("a", "task-1");
  expect(echo("1", "one")).toBe(started[0]);
  // Moving the messages replaces them, which starts the time-out that they didn't have under the
  // start's id.
  store.reassignPendingMessages("task-1", "a");
  expect(echo("2", "two")).toBe(started[1]);
  // Whoever comes back late finds newer events, and no echo among them.
  passTime();
  expect(getStatuses()).toEqual(["error", "returned"]);
  // Removes "three" though it has failed, but keeps "four", which now belongs to the composer.
  store.removeStartTaskMessages("a");
  expect(getStatuses()).toEqual(["returned"]);
});

test("nothing passes for the echo of a message that has not gone out", () => {
  const { enqueuePendingMessage, echo, markPendingMessageSending } = openStore();
  const id = enqueuePendingMessage({ conversationId: "a", text: "yes", status: "waiting" });
  expect(echo("old", "yes")).toBeUndefined();
  // Echoes are compared with the content, not with the typed text, so a plain "yes" no longer
  // fits.
  markPendingMessageSending(id, { content: "yes, with a file", imageUrls: [], fileUrls: [] });
  expect([echo("1", "yes"), echo("2", "yes, with a file")]).toEqual([undefined, id]);
});
