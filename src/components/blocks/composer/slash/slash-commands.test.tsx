// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, renderHook } from "@testing-library/react";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { ActiveBackendProvider } from "#/contexts/active-backend-context.tsx";
import {
  ConversationWebSocketContext,
  type ConversationWebSocketValue,
} from "#/contexts/conversation-websocket/conversation-websocket-context.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { getConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { parseGoal } from "./use-goal-command.ts";
import { usePlanCodeCommands } from "./use-plan-code-commands.ts";

// A limit needs digits, so "--max win" is an objective as it stands. A limit of 0 is cut from the
// text but not passed on, and "--max 5" alone leaves an empty objective.
test.each([
  ["win", { objective: "win" }],
  ["--max 5 win\nit all", { objective: "win\nit all", max_iterations: 5 }],
  ["--max=5   win", { objective: "win", max_iterations: 5 }],
  ["--max 0 win", { objective: "win" }],
  ["--max 5", { objective: "", max_iterations: 5 }],
  ["--max win", { objective: "--max win" }],
])("the goal of %j", (text, goal) => {
  expect(parseGoal(text)).toEqual(goal);
});

// The store outlives a test. A text handed back in one case would otherwise still be there when
// the next one reads it.
beforeEach(() => useConversationStore.getState().clearMessageRestoreIfEmpty());

const telemetry = { setTelemetryCloudContext() {}, setTelemetryIdentity() {} };

/** Sends the text, and tells whether and as which messages it went out. */
function send(text: string, conversationId: string | null, socket?: ConversationWebSocketValue) {
  const messages: string[] = [];
  onTestFinished(cleanup);
  // The hook gets a next that records each message and returns true, so a true result here shows
  // that the text got as far as next. The agent counts as finished, so its state doesn't hold a
  // command back.
  const { result } = renderHook(
    () =>
      usePlanCodeCommands(conversationId, AgentState.FINISHED, (message) => {
        messages.push(message);
        return true;
      }),
    {
      wrapper: ({ children }) => (
        <QueryClientProvider client={new QueryClient()}>
          <ActiveBackendProvider telemetry={telemetry}>
            <ConversationWebSocketContext value={socket ?? null}>
              {children}
            </ConversationWebSocketContext>
          </ActiveBackendProvider>
        </QueryClientProvider>
      ),
    },
  );
  return { isMessage: result.current(text), messages };
}

test("a task that follows a command is kept as the message that will arrive", () => {
  const socket = { mainConnectionState: "OPEN" } as ConversationWebSocketValue;
  // "/code" needs only the main connection, which this socket reports as open. The same text
  // without its command goes to next and into the stored draft.
  expect(send("/code a house", "c1", socket).messages).toEqual(["a house"]);
  expect(getConversationState("c1").draftMessage).toBe("a house");
});

// Null in the last column means that nothing goes out and the text returns to the input. "/plans"
// isn't the command "/plan", and without a conversation there is nothing to switch, so both pass
// through unchanged.
test.each([
  ["/plan a house", "c1", null],
  [" /code a house", "c1", null],
  ["/plans", "c1", "/plans"],
  ["/plan a house", null, "/plan a house"],
])("without a connection %j in %s sends %j", (text, conversationId, sent) => {
  const { isMessage, messages } = send(text, conversationId);
  expect([isMessage, messages]).toEqual([sent !== null, sent === null ? [] : [sent]]);
  const returned = useConversationStore.getState().messageRestoreIfEmpty?.text;
  // The text comes back as it was typed, with the blank before "/code", because the hook restores
  // its untrimmed argument.
  expect(returned).toBe(sent === null ? text : undefined);
});
