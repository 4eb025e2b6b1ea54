/*
 * Checks that findCut parts a conversation only between whole turns. A generator builds histories
 * in which the calls of one answer, their results and user messages are interleaved, and the first
 * test turns both sides of the cut into prompts and compares them with the prompt of the whole.
 * The second test covers a history that ends before its last calls have results.
 */
import type { ConversationEvent } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { findCut } from "./condense.ts";
import { toPrompt } from "./to-prompt.ts";

const timestamp = "2026-11-12T10:00:00.000Z";

/** Answers with one to three calls whose results come in any order, with messages in between. */
function history(random: () => number): ConversationEvent[] {
  const events: ConversationEvent[] = [];
  const say = () =>
    events.push({
      id: `message ${events.length}`,
      timestamp,
      kind: "MessageEvent",
      source: "user",
      llm_message: { role: "user", content: [{ type: "text", text: "Go on" }] },
      activated_skills: [],
      extended_content: [],
    });
  say();
  for (let answer = 0; answer < 12; answer += 1) {
    const waiting: string[] = [];
    let calls = 1 + Math.floor(random() * 3);
    while (calls > 0 || waiting.length > 0) {
      if (random() < 0.2) say();
      const common = { timestamp, tool_name: "terminal" };
      // With nothing waiting, the next event has to be a call, as there is no result to give. Once
      // `calls` is 0 only results follow, so each answer ends with all its calls answered.
      if (calls > 0 && (waiting.length === 0 || random() < 0.5)) {
        const id = `call ${events.length}`;
        events.push({
          ...common,
          id,
          kind: "ActionEvent",
          source: "agent",
          action: { kind: "TerminalAction" },
          tool_call_id: id,
          llm_response_id: `answer ${answer}`,
          security_risk: "LOW",
          thought: [],
          thinking_blocks: [],
        });
        waiting.push(id);
        calls -= 1;
      } else {
        const [id = ""] = waiting.splice(Math.floor(random() * waiting.length), 1);
        const content = [{ type: "text", text: `result of ${id}` }];
        events.push({
          ...common,
          id: `result ${events.length}`,
          kind: "ObservationEvent",
          source: "environment",
          action_id: id,
          tool_call_id: id,
          observation: { kind: "TerminalObservation", is_error: false, content },
        });
      }
    }
  }
  return events;
}

test("whatever is summarised has its results with it, and so has what is kept", () => {
  let seed = 1;
  // The fixed seed gives the same histories on each run, so a failure can be repeated.
  const random = () => (seed = (seed * 16_807) % 2_147_483_647) / 2_147_483_647;
  for (let round = 0; round < 100; round += 1) {
    const events = history(random);
    // From 1 to the last index. The opening message is a turn of its own, so place 1 can be cut at
    // and the result need not exceed `wanted`.
    const wanted = 1 + Math.floor(random() * (events.length - 1));
    const cut = findCut(events, wanted);
    expect(cut).toBeGreaterThan(0);
    expect(cut).toBeLessThanOrEqual(wanted);
    const parts = [events.slice(0, cut), events.slice(cut)].map((part) => toPrompt(part, null));
    expect(parts.flat()).toEqual(toPrompt(events, null));
    expect(JSON.stringify(parts)).not.toContain("There is no result yet.");
  }
});

test("a call that still runs stays with what is kept", () => {
  const events = history(() => 0.4);
  // At a constant 0.4 each answer makes two calls, then gets both results. The slice ends with two
  // open calls, at 45 and 46, so the cut falls at 45.
  const last = events.findLastIndex(({ kind }) => kind === "ActionEvent");
  expect(findCut(events.slice(0, last + 1), last + 1)).toBeLessThanOrEqual(last);
});
