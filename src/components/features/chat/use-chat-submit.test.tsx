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
import { useEventStore } from "#/stores/event-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { useChatSubmit } from "./use-chat-submit.ts";

/**
 * Does nothing when called, so the provider can be rendered without real telemetry.
 */
const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

// Both stores are shared by the whole module and outlive a test, so a message left by one would
// show up in the next one's `getPending`.
beforeEach(() => {
  useEventStore.getState().clearEventsForConversation(null);
  usePendingMessageStore.getState().clearPendingMessages();
});

/**
 * Renders the hook with a fake socket that records the content of each message and reports it as
 * not queued. The returned `submit` is the one from the first render; it stays usable after
 * `goTo`, because the hook hands out the same function every time.
 */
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
    (id: string) =>
      useChatSubmit({ conversationId: id, totalEvents: 0, onQueued() {}, onClear() {} }),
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
/**
 * One byte more than 3 MiB, 3145729 bytes in all. The last test expects the message that carries
 * it to come back as `returned`.
 */
const tooLarge = new File([new Uint8Array(3 * 1024 * 1024 + 1)], "big.bin");
const attach = (images: File[], files: File[] = []) => ({
  images,
  files,
  imagesMarkedUploadAsFile: [],
});
const getPending = () => usePendingMessageStore.getState().pendingMessages;

test("a message is shown before its files are there, and images need no text", async () => {
  const { id } = await openTestConversation();
  useEventStore.getState().clearEventsForConversation(id);
  useEventStore.getState().addEvents([], { nextPageId: null, hasMore: false });
  const { sent, submit } = openChat(id);
  // Not awaited here, since the next check must see the message before it is sent. `submit` adds
  // it to the store before its first await, so it is there as soon as the call returns.
  const isSent = submit("", attach([image]));
  expect(getPending()).toMatchObject([{ images: [image], status: "waiting" }]);
  await isSent;
  // The empty text adds no item of its own, and the image arrives as a data URL whose base64 part
  // encodes "pixels".
  expect(sent).toEqual([[{ type: "image", image_urls: ["data:image/png;base64,cGl4ZWxz"] }]]);
});

test("a message reaches its conversation also when the user leaves before it is sent", async () => {
  const { id, received } = await openTestConversation();
  const { sent, submit, goTo } = openChat(id);
  // Both calls put their message in the store under `id` before the switch, so what follows tests
  // only the sending.
  const submitted = [submit("Look", attach([image])), submit("Here", attach([], [tooLarge]))];
  goTo("another");
  await Promise.all(submitted);
  // The open socket gets neither message. The first shows up among the requests received for its
  // own conversation, and the second stays in the store as returned.
  expect(sent).toEqual([]);
  expect(received.at(-1)?.body).toContain('"Look"');
  expect(getPending()).toMatchObject([{ conversationId: id, text: "Here", status: "returned" }]);
});
