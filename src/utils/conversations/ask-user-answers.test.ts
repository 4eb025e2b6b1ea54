/*
 * Checks which later event closes a question, and which answers count as closing one. Each row is
 * a short history, oldest first, and expects the id of the closing event by question, followed by
 * that of the delivery if there is one.
 */
import { expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { getAskUserAnswerEventIds, mapAskUserAnswers } from "./ask-user-answers.ts";

type Fields = Record<string, unknown>;

const event = (id: string, source: string, fields: Fields) =>
  ({ id, timestamp: "1", source, ...fields }) as unknown as ConversationEvent;
const question = (id: string, fields: Fields = {}) =>
  event(id, "environment", {
    action_id: `call of ${id}`,
    observation: { kind: "AskUserObservation" },
    ...fields,
  });
const answer = (id: string, fields: Fields = {}) =>
  event(id, "user", { kind: "AskUserAnswerEvent", ...fields });
const message = (id: string, text: string, sender?: string) =>
  event(id, "user", { llm_message: { role: "user", content: [{ type: "text", text }] }, sender });
/**
 * The sender matters: without one, the message would count as the user's own and close the
 * question itself.
 */
const delivery = (id: string) =>
  message(id, '[Answer to your question "Which?"]', "conversation:this");

// An answer without its delivery leaves the question open. In the last row, the question of the
// planning agent stays open too, as each agent's events are followed apart.
test.each<[string, ConversationEvent[], Record<string, string[]>]>([
  [
    "an answer that was delivered",
    [question("q"), answer("a"), delivery("d"), message("m", "Thanks")],
    { q: ["a", "d"] },
  ],
  ["an answer that wasn't", [question("q"), answer("a")], {}],
  ["the next question", [question("q"), question("r")], { q: ["r"] }],
  ["a message instead", [question("q"), message("m", "Neither"), question("r")], { q: ["m"] }],
  [
    "an answer to the other agent",
    [question("q"), question("p", { isFromPlanningAgent: true }), answer("a"), delivery("d")],
    { q: ["a", "d"] },
  ],
])("%s closes what it answers", (_name, events, expected) => {
  const closures = [...mapAskUserAnswers(events)].map(([id, { closing, delivery: message }]) => [
    id,
    message ? [closing.id, message.id] : [closing.id],
  ]);
  expect(Object.fromEntries(closures)).toEqual(expected);
  // The answer has the id "a" in each row, so a question that "m" or "r" closed must give an empty
  // set.
  const isAnswered = Object.values(expected).some(([id]) => id === "a");
  expect([...getAskUserAnswerEventIds(events)]).toEqual(isAnswered ? ["a"] : []);
});
