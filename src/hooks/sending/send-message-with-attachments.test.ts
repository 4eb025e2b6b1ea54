/*
 * Runs `sendMessageWithAttachments` against a test conversation and checks both ends: the requests
 * that the server received, and the status in which the pending message store is left. A test
 * enqueues a message as waiting and then sends it by its id. The stores are shared by the tests,
 * so both are emptied before each one.
 */
import { readFile } from "node:fs/promises";
import { beforeEach, expect, test } from "vitest";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { resolveConversationWorkingDir } from "#/api/conversation-service/read-conversations.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { ComposerAttachments } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { type SendMessage, sendMessageWithAttachments } from "./send-message-with-attachments.ts";

const { enqueuePendingMessage, returnPendingMessage, clearPendingMessages } =
  usePendingMessageStore.getState();
const { clearEventsForConversation, addEvents } = useEventStore.getState();
const getStatuses = () =>
  usePendingMessageStore.getState().pendingMessages.map(({ status }) => status);

beforeEach(() => {
  clearPendingMessages();
  clearEventsForConversation(null);
});

/**
 * The content is the file's own name, so that an uploaded copy can be recognised.
 */
const file = (name: string) => new File([name], name);

const write = (conversationId: string, attachments: Partial<ComposerAttachments> = {}) =>
  enqueuePendingMessage({ conversationId, text: "Look", status: "waiting", ...attachments });

test("the agent gets the files before the message that names them, and both once", async () => {
  const { id, received } = await openTestConversation();
  const images = [file("a.png")];
  const message = write(id, {
    images,
    files: [file("a.txt")],
    imagesMarkedUploadAsFile: ["a.png"],
  });
  // Two calls at once share the running delivery; the third comes when the message has left the
  // store and finds nothing to send.
  await Promise.all([sendMessageWithAttachments(message), sendMessageWithAttachments(message)]);
  await sendMessageWithAttachments(message);

  const sent = received.filter(({ line }) => line.endsWith("/events"));
  expect(sent).toHaveLength(1);
  // In JSON a line break is a backslash and an n. `a.png` comes second because images marked as
  // files are uploaded after the files.
  expect(received.at(-1)?.body).toMatch(/"Look\\n\\n[^"]+: a\.txt\\n\\na\.png"/);
  const directory = await resolveConversationWorkingDir(id);
  expect(await readFile(`${directory}/a.png`, "utf8")).toBe("a.png");
  // Nobody waits there for its echo.
  expect(getStatuses()).toEqual([]);
});

test("a message that lacks a file is not sent, but given back", async () => {
  const { id, received } = await openTestConversation();
  // One refused file is enough for `prepare` to throw, so the message is returned whole, without
  // the good file being sent alone.
  expect(await sendMessageWithAttachments(write(id, { files: [file(".."), file("a")] }))).toBe(
    false,
  );
  expect(received.filter(({ line }) => line.endsWith("/events"))).toEqual([]);
  expect(getStatuses()).toEqual(["returned"]);
});

test("a message that the server refuses fails with the server's reason", async () => {
  await openTestConversation();
  // Without attachments the failure comes only after the message was marked as sending, hence
  // `error` here and not `returned`.
  expect(await sendMessageWithAttachments(write("gone"))).toBe(false);
  expect(usePendingMessageStore.getState().pendingMessages).toMatchObject([
    { status: "error", errorMessage: "Conversation not found" },
  ]);
});

test("a message goes to the agent that the user wrote to, once the history is known", async () => {
  const { id } = await openTestConversation();
  // The conversation is now open with no history, which holds deliveries back until `addEvents`.
  clearEventsForConversation(id);
  const sent: unknown[] = [];
  const send: SendMessage = async ({ content }, mode) => sent.push([content[0], mode]);

  useConversationStore.setState({ conversationMode: "plan" });
  const toPlanner = sendMessageWithAttachments(write(id, { files: [file("a.txt")] }), send);
  // The mode belongs to the message from when it was written, so this switch must not redirect it.
  useConversationStore.setState({ conversationMode: "code" });
  const takenBack = write(id);
  const notSent = sendMessageWithAttachments(takenBack, send);
  returnPendingMessage(takenBack);
  expect(sent).toEqual([]);

  addEvents([], { nextPageId: null, hasMore: false });
  expect(await Promise.all([toPlanner, notSent])).toEqual([true, false]);
  expect(sent).toEqual([[{ type: "text", text: expect.stringContaining("a.txt") }, "plan"]]);
  // In an open conversation a sent message stays `sending`, as its echo is still to come.
  expect(getStatuses()).toEqual(["sending", "returned"]);
});
