/*
 * Checks that a tool call number used again after its call has completed opens a new call, with
 * another id and without the old title.
 */
import { expect, test } from "vitest";
import { openToolCalls } from "./tool-calls.ts";

test("a number that comes again after its call has ended is another call", () => {
  const calls = openToolCalls();
  const begin = (title: string) =>
    calls.take({ toolCallId: "1", title, status: "pending" }, { begins: true });
  const first = begin("Read a file");
  const ended = calls.take({ toolCallId: "1", status: "completed" });
  expect(ended).toMatchObject({ ...first, status: "completed" });
  // `ask` may begin a call by itself, without a `take` before it.
  const asked = calls.ask({ toolCallId: "1", rawInput: { command: "rm -rf ." } });
  expect(asked).toMatchObject({ title: "", status: "pending" });
  expect(asked.tool_call_id).not.toBe(first && "tool_call_id" in first && first.tool_call_id);
});
