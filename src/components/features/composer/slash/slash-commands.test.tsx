// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { parseGoal } from "./use-goal-command.ts";
import { usePlanCodeCommands } from "./use-plan-code-commands.ts";

// The number after `--max` may follow a space or an equals sign. A limit of 0 is dropped from both
// the goal and its text, while a word in its place leaves the whole text as the objective.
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

// The store outlives a single case, so a text returned in one would still be there in the next.
beforeEach(() => useConversationStore.getState().clearMessageRestoreIfEmpty());

// A null in the last column means that nothing goes out as a message.
test.each([
  ["/plan a house", "c1", null],
  [" /code a house", "c1", null],
  ["/plans", "c1", "/plans"],
  ["/plan a house", null, "/plan a house"],
])("without a connection %j in %s sends %j", (text, conversationId, sent) => {
  const messages: string[] = [];
  const { result } = renderTestHook(() =>
    usePlanCodeCommands(conversationId, AgentState.FINISHED, (message) => {
      messages.push(message);
      return true;
    }),
  );
  const isMessage = result.current(text);
  expect([isMessage, messages]).toEqual([sent !== null, sent === null ? [] : [sent]]);
  const returned = useConversationStore.getState().messageRestoreIfEmpty?.text;
  // The text comes back exactly as typed, including the leading space of the second row.
  expect(returned).toBe(sent === null ? text : undefined);
});
