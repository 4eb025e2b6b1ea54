/*
 * Checks what text getErrorToastText gives for an event: null for failures of tools and hooks and
 * for a plain message, the session text for code 401, otherwise the error string or else the
 * message.
 */
import { expect, test } from "vitest";
import { getErrorToastText } from "./use-conversation-error-toasts.ts";

const base = { id: "1", timestamp: "2026-01-01T00:00:00Z", source: "agent" };

test.each([
  [{ ...base, kind: "AgentErrorEvent", tool_name: "t", tool_call_id: "c", error: "No" }, null],
  [{ ...base, kind: "HookExecutionEvent", error: "No" }, null],
  [{ ...base, kind: "MessageEvent" }, null],
  [{ error: true, error_code: 401, message: "No" }, "Session expired."],
  [{ error: "No", message: "Other" }, "No"],
  [{ error: true, message: "No" }, "No"],
])("%j is told as %j", (event, text) => {
  expect(getErrorToastText(event)).toBe(text);
});
