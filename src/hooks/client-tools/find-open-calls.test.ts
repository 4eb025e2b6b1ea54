/*
 * Runs findOpenCalls on short made-up histories and compares the ids of the calls that remain
 * open, in order.
 */
import { expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { isLaunchChildConversationAction } from "#/utils/conversations/event-guards.ts";
import { findOpenCalls } from "./find-open-calls.ts";

const call = (tool_call_id: string, fields: object = {}) => ({
  source: "agent",
  tool_name: "launch_child_conversation",
  tool_call_id,
  action: { kind: "ClientAction_launch_child_conversation" },
  ...fields,
});
const message = (text: string, fields: object = {}) => ({
  source: "user",
  llm_message: { role: "user", content: [{ type: "text", text }] },
  ...fields,
});
/**
 * It has the shape of a message the user typed, and only the prefix marks it as an answer. If it
 * counted as the user's own, it would close all earlier calls instead of one.
 */
const answer = message("[child-conversation] {}");

// In the second row the answer removes "1", the oldest open call, and leaves "2". In the third it
// arrives while nothing is open, so it has no effect on the call that follows.
test.each([
  ["none is answered", [message("Go"), call("1"), call("2")], ["1", "2"]],
  ["the first is answered", [message("Go"), call("1"), call("2"), answer], ["2"]],
  ["an older call is answered", [answer, call("1")], ["1"]],
  ["the user has written since", [call("1"), message("Never mind"), call("2")], ["2"]],
  [
    "others have written since",
    [
      call("1"),
      message("Update", { sender: "conversation:2" }),
      message("[secret-request] {}"),
      message("[Note to the agent] Go on", { source: "environment" }),
      message("Plan it", { isFromPlanningAgent: true }),
    ],
    ["1"],
  ],
  ["the planner calls", [call("1", { isFromPlanningAgent: true })], []],
])("the agent waits for what is open when %s", (_case, events, open) => {
  // A plain array will do, because only `findLastIndex` and `slice` are used.
  const calls = findOpenCalls(events as unknown as ConversationEvent[], {
    isCall: isLaunchChildConversationAction,
    answerPrefix: "[child-conversation] ",
  });
  expect(calls.map(({ tool_call_id }) => tool_call_id)).toEqual(open);
});
