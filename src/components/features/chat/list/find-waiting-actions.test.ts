/*
 * Checks which actions count as waiting in short histories. The builders give events just the
 * fields that link them: a result names its call by action_id, a failure by tool_call_id. The ids
 * are compared as one joined string, so their order counts too.
 */
import { expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { ChunkedList } from "#/utils/data/chunked-list.ts";
import { findWaitingActions } from "./find-waiting-actions.ts";

const call = (id: string) => ({
  id,
  source: "agent",
  tool_name: "terminal",
  tool_call_id: `call-${id}`,
  action: { kind: "TerminalAction" },
});
const result = (id: string) => ({
  id: `result-${id}`,
  source: "environment",
  action_id: id,
  observation: { kind: "TerminalObservation" },
});
const ofPlanner = (event: object) => ({ ...event, isFromPlanningAgent: true });
const failure = (id: string) => ({
  id: `failure-${id}`,
  source: "agent",
  tool_name: "terminal",
  tool_call_id: `call-${id}`,
  error: "No",
});
const acpCall = (id: string) => ({ id, kind: "ACPToolCallEvent", status: "pending" });
/**
 * Neither settles a call nor waits itself, so the search passes over it.
 */
const objection = { id: "message", source: "user", llm_message: { role: "user", content: [] } };

// The first case, read from the end: 3 and 2 are put in front in turn, result 1 settles call 1,
// and the search stops there with "2 3".
test.each([
  ["all that were asked for at once", [call("1"), result("1"), call("2"), call("3")], "2 3"],
  ["also behind an objection", [call("1"), objection], "1"],
  [
    "those of the agent that asks, whatever the planner does meanwhile",
    [call("1"), ofPlanner(call("2")), ofPlanner(result("2")), ofPlanner(call("3"))],
    "1",
  ],
  ["not those that have failed", [call("1"), failure("1"), call("2")], "2"],
  ["the newest call of an external agent", [acpCall("1"), acpCall("2"), objection], "2"],
  ["none when all is done", [call("1"), call("2"), result("1"), result("2")], ""],
])("the actions that wait are %s", (_, events, ids) => {
  const list = ChunkedList.from(events as object[] as ConversationEvent[]);
  expect(
    findWaitingActions(list)
      .map(({ id }) => id)
      .join(" "),
  ).toBe(ids);
});
