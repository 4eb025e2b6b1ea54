// @vitest-environment jsdom
import type { UserMessage } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { createMessageSender, type SendTarget } from "./use-message-sending.ts";

const toMessage = (text: string): UserMessage => ({
  role: "user",
  content: [{ type: "text", text }],
});

/**
 * `readyState` and `send` are all that the sender uses of a socket.
 */
function openSocket() {
  const frames: string[] = [];
  const send = (frame: string) => frames.push(frame);
  return { frames, socket: { readyState: WebSocket.OPEN, send } as unknown as WebSocket };
}

/**
 * By default nothing is known of the conversation and no frame has come.
 */
const getTarget = (changes: Partial<SendTarget>): SendTarget => ({
  conversationId: null,
  conversationUrl: null,
  sessionApiKey: null,
  socket: null,
  connectionState: "CONNECTING",
  hasReceivedFrame: () => false,
  ...changes,
});

test("a message takes the socket only once that has shown to work", async () => {
  const { id, received } = await openTestConversation();
  const { frames, socket } = openSocket();
  const main = getTarget({ conversationId: id, socket });
  const sender = createMessageSender({ main, planning: getTarget({}) });
  const hello = toMessage("Hello");
  // The socket is open but silent, so the message goes over REST, which also answers `queued:
  // true`.
  expect(await sender.sendMessage(hello)).toEqual({ queued: true });
  expect(received.at(-1)?.line).toBe(`POST /api/conversations/${id}/events`);
  expect(JSON.parse(received.at(-1)?.body ?? "")).toEqual({ ...hello, run: true });
  expect(frames).toEqual([]);

  // The same sender goes on with new targets, as it does in the hook after a render.
  sender.update({ main: { ...main, hasReceivedFrame: () => true }, planning: getTarget({}) });
  expect(await sender.sendMessage(hello)).toEqual({ queued: false });
  expect(frames).toEqual([JSON.stringify({ ...hello, run: true })]);

  useConversationStore.setState({ conversationMode: "plan" });
  const notReady = "Planning conversation is not ready yet";
  // With neither a socket nor an id for the planner, `deliver` throws; `sendMessage` stores the
  // text and passes the error on.
  await expect(sender.sendMessage(hello)).rejects.toThrow(notReady);
  expect(useErrorMessageStore.getState().errorMessage).toBe(notReady);
  // The store outlives the test, and the next one starts by writing to the main agent.
  useConversationStore.setState({ conversationMode: "code" });
});

test("what is said to a sleeping sandbox waits, unless the user takes it back", async () => {
  await openTestCloud();
  const { enqueuePendingMessage, markPendingMessageError, removePendingMessage } =
    usePendingMessageStore.getState();
  // On a cloud backend, a missing `conversationUrl` is what counts as asleep.
  const main = getTarget({ conversationId: "a" });
  const planning = getTarget({ conversationId: "planner" });
  const sender = createMessageSender({ main, planning });
  const say = async (text: string) => {
    // The bubble has to be there before the message is sent, because `enqueue` notes at that
    // moment whether there is one.
    const id = enqueuePendingMessage({ conversationId: "a", text });
    expect(await sender.sendMessage(toMessage(text))).toEqual({ queued: true });
    return id;
  };
  await say("one");
  // An equal message that is still queued is dropped, so "one" goes out once.
  await sender.sendMessage(toMessage("one"));
  // It never had a bubble, so the lack of one later doesn't mean that it was taken back.
  await sender.sendMessage(toMessage("without a bubble"));
  removePendingMessage(await say("taken back"));
  // A bubble marked as failed no longer counts as sending, so its message is left out like a
  // removed one.
  markPendingMessageError(await say("failed"), "Send timed out");
  await say("two");
  useConversationStore.setState({ conversationMode: "plan" });
  // Queued under "planner", though its bubble is looked up under "a", the main conversation.
  removePendingMessage(await say("taken back from the planner"));
  await say("plan");
  useConversationStore.setState({ conversationMode: "code" });

  const { frames, socket } = openSocket();
  const closed = { readyState: WebSocket.CLOSING } as WebSocket;
  // A closing socket must leave the queue as it is, or the next drain would find nothing.
  sender.drainQueuedMessages({ ...main, socket: closed });
  // The second drain of `main` shows that nothing goes out twice.
  for (const target of [main, main, planning]) sender.drainQueuedMessages({ ...target, socket });
  const texts = frames.map((frame) => JSON.parse(frame).content[0].text);
  expect(texts).toEqual(["one", "without a bubble", "two", "plan"]);
});
