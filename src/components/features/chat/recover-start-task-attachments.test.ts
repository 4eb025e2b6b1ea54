import { expect, test } from "vitest";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useErrorMessageStore } from "#/stores/error-message-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import {
  recoverStartTaskAttachments,
  START_UPLOAD_FAILED_CODE,
} from "./recover-start-task-attachments.ts";

test("a conversation gets back only what its own start could not send", () => {
  const entry = {
    content: "Look",
    images: [new File([], "a.png")],
    files: [],
    imagesMarkedUploadAsFile: ["a.png"],
    orgId: null,
    conversationId: "conversation",
    recoverInConversation: true,
  };
  const { setPendingTaskAttachments } = usePendingTaskAttachmentsStore.getState();
  setPendingTaskAttachments("own", entry);
  setPendingTaskAttachments("waiting", { ...entry, recoverInConversation: undefined });
  setPendingTaskAttachments("another", { ...entry, conversationId: "another" });
  setPendingTaskAttachments("elsewhere", { ...entry, backendId: "elsewhere" });
  const { enqueuePendingMessage } = usePendingMessageStore.getState();
  for (const id of ["own", "another"]) {
    enqueuePendingMessage({ conversationId: `task-${id}`, text: "Look" });
  }

  recoverStartTaskAttachments("conversation");
  const { byTaskId } = usePendingTaskAttachmentsStore.getState();
  expect(Object.keys(byTaskId)).toEqual(["waiting", "another", "elsewhere"]);
  expect(useConversationStore.getState().messageToSend).toMatchObject({
    text: "Look",
    target: "conversation",
    attachments: { images: entry.images, imagesMarkedUploadAsFile: ["a.png"] },
  });
  expect(useErrorMessageStore.getState().errorCode).toBe(START_UPLOAD_FAILED_CODE);
  const { pendingMessages } = usePendingMessageStore.getState();
  expect(pendingMessages.map(({ conversationId }) => conversationId)).toEqual(["task-another"]);
});
