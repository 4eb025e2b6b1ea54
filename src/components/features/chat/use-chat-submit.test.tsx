// @vitest-environment jsdom
import type { UserMessage } from "@velquin/agent-server-client";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import {
  ConversationWebSocketContext,
  type ConversationWebSocketValue,
} from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { getConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { useChatSubmit } from "./use-chat-submit.ts";

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

beforeEach(() => {
  useConversationStore.getState().clearAllFiles();
  useConversationStore.getState().clearMessageRestoreIfEmpty();
  usePendingMessageStore.getState().clearPendingMessages();
});

function openChat(conversationId: string) {
  const sent: UserMessage["content"][] = [];
  const socket = {
    async sendMessage({ content }: UserMessage) {
      sent.push(content);
      return { queued: false };
    },
  } as ConversationWebSocketValue;
  onTestFinished(cleanup);
  const { result, rerender } = renderHook(
    (id: string) => useChatSubmit({ conversationId: id, totalEvents: 0, onQueued() {} }),
    {
      initialProps: conversationId,
      wrapper: ({ children }) => (
        <QueryClientProvider client={new QueryClient()}>
          <ActiveBackendProvider telemetry={telemetry}>
            <ConversationWebSocketContext value={socket}>{children}</ConversationWebSocketContext>
          </ActiveBackendProvider>
        </QueryClientProvider>
      ),
    },
  );
  return { sent, submit: result.current, goTo: rerender };
}

const image = new File(["pixels"], "a.png", { type: "image/png" });
const drawing = new File(["lines"], "drawing.png", { type: "image/png" });
const nameless = new File(["?"], "..");
const tooLarge = new File([new Uint8Array(3 * 1024 * 1024 + 1)], "big.bin");

test("images need no text", async () => {
  const { id } = await openTestConversation();
  const { sent, submit } = openChat(id);
  await submit("", [image], []);
  expect(sent).toEqual([[{ type: "image", image_urls: ["data:image/png;base64,cGl4ZWxz"] }]]);
});

test.each([
  { problem: "a file is too large", files: [tooLarge, drawing], marked: [drawing] },
  { problem: "a file can't be uploaded", files: [nameless], marked: [] },
])("the whole message comes back when $problem", async ({ files, marked }) => {
  const { id } = await openTestConversation();
  const { sent, submit } = openChat(id);
  await submit("Look", [image], files);
  expect(sent).toEqual([]);
  expect(usePendingMessageStore.getState().pendingMessages).toEqual([]);
  expect(useConversationStore.getState()).toMatchObject({
    images: [image, ...marked],
    files: [files[0]],
    imagesMarkedUploadAsFile: marked.map(({ name }) => name),
    messageRestoreIfEmpty: { text: "Look", isKept: true },
  });
});

test("a message stays with its conversation when the user leaves before it is sent", async () => {
  const { id } = await openTestConversation();
  const { sent, submit, goTo } = openChat(id);
  const submitted = [submit("Look", [image], []), submit("And here", [], [nameless])];
  goTo("another");
  await Promise.all(submitted);
  expect(sent).toEqual([]);
  expect(usePendingMessageStore.getState().pendingMessages).toMatchObject([
    { conversationId: id, text: "Look", status: "error" },
  ]);
  expect(getConversationState(id).draftMessage).toBe("And here");
  expect(useConversationStore.getState()).toMatchObject({ files: [], messageRestoreIfEmpty: null });
});
