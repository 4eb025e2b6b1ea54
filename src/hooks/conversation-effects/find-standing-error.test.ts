/*
 * Runs short event histories through `findStandingError` and compares the detail of the error it
 * returns, with undefined standing for none.
 */
import { expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { ChunkedList } from "#/utils/data/chunked-list.ts";
import { findStandingError } from "./find-standing-error.ts";

const error = (detail: string) => ({ kind: "ConversationErrorEvent", detail });
const status = (value: string) => ({
  kind: "ConversationStateUpdateEvent",
  key: "execution_status",
  value,
});
const message = (role: string) => ({ kind: "MessageEvent", llm_message: { role, content: [] } });

// An error status after the error doesn't clear it, and the newer of two errors wins. A user's
// message or a running status clears it.
test.each([
  ["No key", [message("user"), status("running"), error("No key"), status("error")]],
  ["Twice", [error("Once"), error("Twice"), status("error")]],
  [undefined, [error("No key"), status("error"), message("user")]],
  [undefined, [error("No key"), status("error"), status("running"), message("assistant")]],
  [undefined, []],
])("the error that stands at the end is %s", (detail, events) => {
  const list = ChunkedList.from(events as unknown as ConversationEvent[]);
  expect(findStandingError(list)?.detail).toBe(detail);
});
