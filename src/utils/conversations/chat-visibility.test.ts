/*
 * Checks which events the chat shows, and after which of them a note of a model switch may stand.
 * The helpers build events with little more than the fields that the checks read, hence the casts.
 */
import { expect, test } from "vitest";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isChatVisibleEvent, isModelSwitchAnchor } from "./chat-visibility.ts";

type Fields = Record<string, unknown>;

const event = (source: string, fields: Fields) =>
  ({ id: "event", timestamp: "1", source, ...fields }) as unknown as UiEvent;
const message = (text: string, source = "user") =>
  event(source, { llm_message: { role: "user", content: [{ type: "text", text }] } });
const observation = (kind: string, fields: Fields = {}) =>
  event("environment", { action_id: "call", observation: { kind, ...fields } });
const action = (kind: string) =>
  event("agent", { action: { kind }, tool_name: "tool", tool_call_id: "call" });
const stateUpdate = (key: string, value: unknown) =>
  event("environment", { kind: "ConversationStateUpdateEvent", key, value });
/**
 * Both texts are null until a row sets one, which is how a reply looks before its first words
 * arrive.
 */
const slot = (fields: Fields) =>
  event("agent", {
    kind: "StreamingDeltaEvent",
    content: null,
    reasoning_content: null,
    ...fields,
  });

// Several rows come in pairs that differ in one thing. A blank before "[secret-request]" makes the
// message visible, since prefixes must match from the first character. "[Stop hook feedback]" is
// hidden from the environment but shown from the user. A goal shows only once its value has active
// set to false, so null stays hidden.
test.each<[string, boolean, UiEvent]>([
  ["a message", true, message("Hello")],
  ["the outcome of a secret request", false, message('[secret-request] {"status":"saved"}')],
  ["the same words behind a blank", true, message(" [secret-request] {}")],
  ["a delivered answer", false, message('[Answer to your question "Which?"]')],
  ["an audit of the goal", false, message("The goal is NOT yet complete (audit iteration 1/3).")],
  ["feedback of a stop hook", false, message("[Stop hook feedback] Look again", "environment")],
  ["a note to the agent", false, message("[Note to the agent] You were stopped.", "environment")],
  ["such words of the user", true, message("[Stop hook feedback] What is this?")],
  ["a call", true, action("TerminalAction")],
  ["a running goal", false, stateUpdate("goal", { active: true })],
  ["a finished goal", true, stateUpdate("goal", { active: false })],
  ["a goal that was taken back", false, stateUpdate("goal", null)],
  ["a status", false, stateUpdate("execution_status", "running")],
  ["text to come", false, slot({})],
  ["the first thought", true, slot({ reasoning_content: "Hm" })],
  ["condensed history", false, event("agent", { kind: "Condensation" })],
])("%s: %s", (_name, isVisible, shown) => {
  expect(isChatVisibleEvent(shown)).toBe(isVisible);
});

test("a note of a model switch follows no reaction, unless that failed", () => {
  // A reaction that succeeded is a silent step and can't carry a note; a failed one isn't silent,
  // so it can.
  expect(isModelSwitchAnchor(observation("ReactionObservation"))).toBe(false);
  expect(isModelSwitchAnchor(observation("ReactionObservation", { is_error: true }))).toBe(true);
});
