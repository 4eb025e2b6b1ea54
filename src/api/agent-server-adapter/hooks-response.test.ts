/*
 * Checks the order, the defaults and the empty answer of the hook list.
 */
import { expect, test } from "vitest";
import { toHooksResponse } from "./hooks-response.ts";

test("lists the events that have hooks, in the order in which they happen", () => {
  const hook = { command: "lint", timeout: 5 };
  // "stop" is written before "pre_tool_use" on purpose: the result must not follow the order of
  // the configuration. The empty "session_end" has to vanish.
  const config = {
    stop: [{ matcher: "terminal", hooks: [{ ...hook, type: "prompt" as const, prompt: "Look" }] }],
    session_end: [],
    pre_tool_use: [{ hooks: [hook] }],
  };
  expect(toHooksResponse(config)).toEqual({
    hooks: [
      {
        event_type: "pre_tool_use",
        matchers: [{ matcher: "*", hooks: [{ ...hook, type: "command" }] }],
      },
      {
        event_type: "stop",
        matchers: [{ matcher: "terminal", hooks: [{ ...hook, type: "prompt", prompt: "Look" }] }],
      },
    ],
  });
  expect(toHooksResponse(null)).toEqual({ hooks: [] });
});
