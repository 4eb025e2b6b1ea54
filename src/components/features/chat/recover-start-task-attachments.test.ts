/*
 * Checks that recovery takes only the returned messages of the given conversation, joins them into
 * one restore, and sets the upload error only for a start message that came back with a reason.
 */
import { expect, test } from "vitest";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import {
  recoverStartTaskAttachments,
  START_UPLOAD_FAILED_CODE,
} from "./recover-start-task-attachments.ts";

test("a conversation's composer gets back only its own messages, all at once", () => {
  const image = new File([], "a.png");
  const { enqueuePendingMessage, returnPendingMessage } = usePendingMessageStore.getState();
  const write = (conversationId: string, text: string, images: File[] = []) =>
    enqueuePendingMessage({ conversationId, text, images, imagesMarkedUploadAsFile: ["a.png"] });
  // The second message has an image but no text, so the restored text must be "Look" without blank
  // lines after it.
  const ownIds = [write("own", "Look"), write("own", "", [image])];
  write("own", "on its way");
  const anotherId = write("another", "elsewhere");
  for (const id of [...ownIds, anotherId]) returnPendingMessage(id);

  recoverStartTaskAttachments("own");
  const { pendingMessages, reassignPendingMessages } = usePendingMessageStore.getState();
  expect(pendingMessages.map(({ text }) => text)).toEqual(["on its way", "elsewhere"]);
  // Both messages mark "a.png", and the joined list keeps both marks.
  expect(useConversationStore.getState().messageRestoreIfEmpty).toMatchObject({
    text: "Look",
    conversationId: "own",
    attachments: { images: [image], imagesMarkedUploadAsFile: ["a.png", "a.png"] },
  });
  expect(useErrorMessageStore.getState().errorCode).toBeNull();

  // Written under "task-1" and then moved to "own", with a reason for its return: this is the case
  // that sets the error code.
  const first = write("task-1", "First");
  reassignPendingMessages("task-1", "own");
  returnPendingMessage(first, "Too large");
  recoverStartTaskAttachments("own");
  expect(useErrorMessageStore.getState().errorCode).toBe(START_UPLOAD_FAILED_CODE);
});
