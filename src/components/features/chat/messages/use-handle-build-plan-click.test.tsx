// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { ConversationWebSocketContext } from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { useHandleBuildPlanClick } from "./use-handle-build-plan-click.ts";

afterEach(cleanup);

test("the agent that codes is asked to build, and a request that fails stays there to be sent again", async () => {
  // Starts in plan mode, so that the change to "code" can be told from the initial state.
  useConversationStore.getState().setConversationMode("plan");
  const modesAtSending: string[] = [];
  const navigation = {
    currentPath: "/conversations/c1",
    conversationId: "c1",
    isNavigating: false,
    navigate() {},
  };
  const connection = {
    connectionState: "OPEN" as const,
    mainConnectionState: "OPEN" as const,
    recoveryState: "idle" as const,
    recoveryConversationId: null,
    hasServerEnded: false,
    isLoadingHistory: false,
    isHistoryReady: true,
    hasConnectedOnce: true,
    // Notes the mode at the moment of sending, since a look at the store after the click couldn't
    // tell whether the switch came before or after the message. The error then leads into the
    // hook's failure path.
    async sendMessage() {
      modesAtSending.push(useConversationStore.getState().conversationMode);
      throw new Error("The server is full");
    },
    reconnect() {},
  };
  const { result } = renderHook(useHandleBuildPlanClick, {
    wrapper: ({ children }) => (
      <NavigationProvider value={navigation}>
        <ConversationWebSocketContext value={connection}>{children}</ConversationWebSocketContext>
      </NavigationProvider>
    ),
  });
  // Resolves although sendMessage throws, because the handler catches the error and records it on
  // the pending message.
  await act(() => result.current.handleBuildPlanClick());

  expect(modesAtSending).toEqual(["code"]);
  // An array in toMatchObject must match in length, so this also proves that a single message is
  // pending. Its generated id and timestamp are left out.
  expect(usePendingMessageStore.getState().pendingMessages).toMatchObject([
    { conversationId: "c1", status: "error", errorMessage: "The server is full" },
  ]);
});
