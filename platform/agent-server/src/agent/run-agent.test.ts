import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import type { ConversationEvent } from "@velquin/agent-server-client";
import { isRunning } from "../../../server-kit/src/programs/run-command.ts";
import { condense } from "./condense.ts";
import { GoalState } from "./goal-update.ts";
import {
  openTestEndpoint,
  refused,
  streamed,
  toolCall,
  type TestReply,
} from "../models/open-test-endpoint.ts";
import { openTestSession } from "./open-test-session.ts";
import { runAgent } from "./run-agent.ts";
import { runGoal } from "./run-goal.ts";
import { systemPromptEvent } from "./system-prompt.ts";
import { tellEndedPrograms } from "./tell-ended-programs.ts";

const closings: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  for (const close of closings.splice(0)) await close();
});

async function open(options?: Parameters<typeof openTestSession>[0]) {
  const test = await openTestSession(options);
  closings.push(test.close);
  return test;
}

async function openWithModel(...replies: TestReply[]) {
  const endpoint = await openTestEndpoint(...replies);
  closings.push(endpoint.close);
  return { ...(await open({ model: endpoint.access })), requests: endpoint.requests };
}

const hasRunningGroup = (event: ConversationEvent) =>
  event.kind === "ObservationEvent" &&
  typeof event.observation.running_group === "number" &&
  isRunning(event.observation.running_group);

/** What happened, in one word or line for each event. */
function outline(events: readonly ConversationEvent[]): string[] {
  return events.flatMap((event) => {
    if (event.kind === "ActionEvent") return [event.action.kind];
    if (event.kind === "ObservationEvent") return [event.observation.kind];
    if (event.kind !== "MessageEvent") return [event.kind];
    return event.llm_message.content.map((part) => (part.type === "text" ? part.text : "image"));
  });
}

test("an automation's agent that ends with words alone is asked once how it went", async () => {
  const finish = { status: "failed", message: "The tests are red." };
  const { session, tell, events, requests } = await openWithModel(
    streamed([{ content: "I could not do it." }]),
    streamed([toolCall("finish", finish)]),
    streamed([{ content: "You are welcome." }]),
  );
  Object.assign(session.request.tags, { automationid: "1" });
  await tell("Run the tests.");
  await runAgent(session);
  expect(events).toContainEqual(
    expect.objectContaining({ action: { kind: "FinishAction", ...finish } }),
  );
  await tell("Thanks.");
  await runAgent(session);
  expect(requests).toHaveLength(3);
});

test("the rehearsal model says what it is, streamed, and always the same", async () => {
  const { session, tell, events, frames, statuses } = await open();
  for (let time = 0; time < 2; time += 1) {
    await tell("Hello!");
    await runAgent(session);
  }
  const [, first, , second] = outline(events);
  expect(first).toMatch(/^You said: Hello!\n\nI am the built-in rehearsal model\./);
  expect(second).toBe(first);
  expect(statuses).toEqual(["finished", "finished"]);

  const answer = events[1]?.id;
  const streamedText = frames.flatMap((frame) =>
    frame.type === "delta" && frame.item_id === answer ? [frame.content] : [],
  );
  expect(frames[0]).toEqual({ type: "item_started", item_id: answer, attempt: 1 });
  expect(streamedText.join("")).toBe(first);
  expect(streamedText.length).toBeGreaterThan(5);
});

test("the rehearsal model follows instructions in order, with real files and commands", async () => {
  const { session, tell, events } = await open({ environment: { TOKEN: "abc" } });
  await tell("write: notes/a.txt\none\ntwo\nend\nrun: cat notes/a.txt; echo $TOKEN >&2; exit 4");
  await runAgent(session);
  expect(outline(events).slice(1)).toEqual([
    "FileEditorAction",
    "FileEditorObservation",
    "TerminalAction",
    "TerminalObservation",
    "I have followed your instructions.",
  ]);
  expect(events[4]).toMatchObject({
    action_id: events[3]?.id,
    observation: { exit_code: 4, is_error: true, content: [{ text: "one\ntwoabc\n" }] },
  });
  expect(await readFile(join(session.workingDirectory, "notes/a.txt"), "utf8")).toBe("one\ntwo");
});

test("a refused action does not run, and the agent waits", async () => {
  const { session, tell, events, statuses } = await open({
    accepts: false,
    request: {
      confirmation_policy: { kind: "ConfirmRisky", threshold: "HIGH", confirm_unknown: true },
      security_analyzer: { kind: "LLMSecurityAnalyzer" },
    },
  });
  await tell("run: echo harmless\nrun: rm -rf .");
  await runAgent(session);
  expect(outline(events).slice(1)).toEqual([
    "TerminalAction",
    "TerminalObservation",
    "TerminalAction",
    "UserRejectObservation",
  ]);
  expect(statuses).toEqual(["waiting_for_confirmation", "idle"]);
});

test("hooks forbid an action, and to stop before the work is done", async () => {
  const objection = (command: string) => [{ hooks: [{ command }] }];
  const { session, tell, events } = await open({
    request: {
      hook_config: {
        pre_tool_use: objection("! grep -q secret.txt || { echo Hands off >&2; exit 2; }"),
        stop: objection("test -e done || { touch done; echo Look again >&2; exit 2; }"),
      },
    },
  });
  await tell("run: cat secret.txt\nrun: echo allowed");
  await runAgent(session);
  expect(outline(events.filter((event) => event.kind !== "HookExecutionEvent")).slice(1)).toEqual([
    "TerminalAction",
    "UserRejectObservation",
    "TerminalAction",
    "TerminalObservation",
    "I have followed your instructions.",
    "[Stop hook feedback] Look again",
    "I have followed your instructions.",
  ]);
  expect(events[3]).toMatchObject({ rejection_reason: "Hands off" });
});

test("a stop ends the command, closes its action, and the next run goes on behind it", async () => {
  const { session, tell, events, stop, statuses } = await open();
  await tell("run: sleep 60\nrun: echo next");
  const run = runAgent(session);
  await expect.poll(() => events.length).toBe(2);
  stop();
  await run;
  expect(outline(events).slice(1)).toEqual(["TerminalAction", "TerminalObservation"]);
  expect(statuses).toEqual([]);

  // What a crash leaves: an action, and nothing after it.
  events.pop();
  await runAgent({ ...session, signal: new AbortController().signal });
  expect(outline(events).slice(2)).toEqual([
    "TerminalObservation",
    "TerminalAction",
    "TerminalObservation",
    "I have followed your instructions.",
  ]);
  expect(events[2]).toMatchObject({ observation: { is_error: true, command: "sleep 60" } });
});

test.each(["a stop", "a restart"])("the agent hears once what %s has ended", async (cause) => {
  const { session, tell, events, stop } = await open();
  await tell("run: sleep 60 & true");
  await runAgent(session);
  await tellEndedPrograms(session);
  expect(events.at(-1)).toMatchObject({ source: "agent" });

  stop();
  await expect.poll(() => events.some(hasRunningGroup)).toBe(false);
  if (cause === "a stop") {
    const update = { kind: "ConversationStateUpdateEvent", key: "execution_status" } as const;
    await session.append({ ...update, source: "environment", value: "paused" });
  } else {
    for (const event of events) event.timestamp = new Date(0).toISOString();
  }
  for (let time = 0; time < 2; time += 1) await tellEndedPrograms(session);
  const notes = outline(events).filter((line) => line.startsWith("[Note to the agent]"));
  expect(notes).toEqual([expect.stringContaining("\n- sleep 60 & true")]);
});

test("a model works with tools, and answers words that came meanwhile", async () => {
  const { session, tell, events, requests, usage, statuses } = await openWithModel(
    streamed([
      { reasoning_content: "Let me look." },
      { content: "I look first." },
      toolCall("terminal", { command: "echo found; exit 2", summary: "Look around" }),
    ]),
    streamed([toolCall("terminal", { command: 7 })]),
    (response) => {
      void tell("And hurry!").then(() => streamed([{ content: "Done." }])(response));
    },
    streamed([toolCall("think", { thought: "Faster!" })]),
    streamed([{ content: "I did hurry." }]),
  );
  await session.append(await systemPromptEvent(session));
  await tell("Look around.");
  await runAgent(session);
  expect(outline(events).slice(1)).toEqual([
    "Look around.",
    "TerminalAction",
    "TerminalObservation",
    "AgentErrorEvent",
    "And hurry!",
    "Done.",
    "ThinkAction",
    "ThinkObservation",
    "I did hurry.",
  ]);
  expect(events[2]).toMatchObject({
    summary: "Look around",
    reasoning_content: "Let me look.",
    thought: [{ text: "I look first." }],
  });
  expect(requests[1]?.messages).toMatchObject([
    { role: "system" },
    { role: "user", content: "Look around." },
    { role: "assistant", tool_calls: [{ function: { name: "terminal" } }] },
    { role: "tool", content: "found\n\n[Exit code 2]" },
  ]);
  expect(requests[3]?.messages.at(-1)).toMatchObject({
    role: "user",
    content: expect.stringMatching(/^Go on .*And hurry!$/s) as string,
  });
  // The words stay between the two answers, which are not one.
  const known = requests[3]?.messages.length;
  expect(requests[4]?.messages.slice(0, known)).toEqual(requests[3]?.messages);
  expect(usage.map(([id, { accumulated_cost }]) => [id, accumulated_cost])).toEqual(
    Array(5).fill(["agent", 0.01]),
  );
  expect(statuses).toEqual(["finished"]);
});

test("a call that can't be carried out blocks no later prompt", async () => {
  const deep = `{"a":${"[".repeat(9000)}${"]".repeat(9000)}}`;
  const call = { index: 0, id: "call_0", function: { name: "functions.look", arguments: deep } };
  const { session, tell, requests } = await openWithModel(
    streamed([{ tool_calls: [call] }]),
    streamed([{ content: "Done." }]),
  );
  await tell("Go.");
  await runAgent(session);
  const told = { name: "functions_look", arguments: JSON.stringify({ arguments: deep }) };
  expect(requests[1]?.messages[1]).toMatchObject({ tool_calls: [{ function: told }] });
});

test("of an answer with too many calls the first are carried out, and the model hears of it", async () => {
  const calls = Array.from({ length: 105 }, (_, index) => ({
    index,
    id: `call_${index}`,
    function: { name: "think", arguments: JSON.stringify({ thought: String(index) }) },
  }));
  const { session, tell, events, requests } = await openWithModel(
    streamed([{ tool_calls: calls }]),
    streamed([{ content: "Done." }]),
  );
  await tell("Go.");
  await runAgent(session);
  const thoughts = events.flatMap((event) =>
    event.kind === "ActionEvent" ? [event.action.thought] : [],
  );
  expect(thoughts).toEqual(Array.from({ length: 100 }, (_, index) => String(index)));
  expect(requests[1]?.messages.at(-1)?.content).toMatch(/105 calls.*others are not done/);
});

test("a call written as text is a slip of a model that can call, else the end", async () => {
  const text = streamed([{ content: '<tool_call>{"name":"think"}</tool_call>' }]);
  const call = streamed([toolCall("think", { thought: "Hm." })]);
  const { session, tell, events, requests, statuses } = await openWithModel(
    text,
    call,
    text,
    streamed([{ content: "Done." }]),
  );
  await tell("Go.");
  await runAgent(session);
  expect(events.at(-1)).toMatchObject({ code: "LLMNoToolCallsError" });
  await tell("Try again.");
  await runAgent(session);
  expect(statuses).toEqual(["error", "finished"]);
  expect(requests[3]?.messages.at(-1)?.content).toMatch(/has a call in its text/);
});

test("what a broken answer has said stays until it is given anew, and when it never is", async () => {
  const { session, tell, events, frames } = await openWithModel(
    streamed([{ content: "Half an" }], false),
    refused(401, ""),
    streamed([{ content: "One h" }], false),
    streamed([{ content: "One half." }]),
  );
  await tell("What is 1/2?");
  await runAgent(session);
  expect(outline(events).slice(1)).toEqual(["Half an", "ConversationErrorEvent"]);
  expect(events.at(-1)).toMatchObject({ detail: "STATUS$ERROR_LLM_AUTHENTICATION" });
  expect(frames.map(({ type }) => type)).toEqual(["item_started", "delta", "error"]);

  frames.splice(0);
  await tell("Go on.");
  await runAgent(session);
  expect(outline(events).at(-1)).toBe("One half.");
  const types = frames.map(({ type }) => type).join(" ");
  expect(types).toBe("item_started delta error item_aborted item_started delta");
});

test("a model that repeats itself is stuck, one that costs too much is stopped", async () => {
  const again = streamed([toolCall("think", { thought: "Hm." })]);
  const other = streamed([toolCall("think", { thought: "I see." })]);
  const looks = [...Array(5).fill(again), ...Array(9).fill(other)];
  const stuck = await openWithModel(...looks);
  await stuck.tell("Go.");
  await runAgent(stuck.session);
  expect(stuck.statuses).toEqual(["stuck"]);
  expect(stuck.events.at(-1)).toMatchObject({ code: "AgentStuck" });
  expect(stuck.requests).toHaveLength(5 + 8);
  const hints = outline(stuck.events).flatMap((line, index) =>
    line.startsWith("[Note") ? index : [],
  );
  // Each time behind four steps, which are two events.
  expect(hints).toEqual([1 + 8, 1 + 8 + 1 + 2 + 8]);

  const thoughtful = await openWithModel(
    ...Array(9).fill(streamed([{ reasoning_content: "Hm." }], true, "length")),
  );
  await thoughtful.tell("Go.");
  await runAgent(thoughtful.session);
  expect(thoughtful.statuses).toEqual(["stuck"]);
  expect(thoughtful.requests).toHaveLength(8);

  const costly = await openWithModel(...Array(9).fill(again));
  await costly.tell("Go.");
  const request = { ...costly.session.request, max_budget_per_run: 0.02 };
  await runAgent({ ...costly.session, request });
  expect(costly.events.at(-1)).toMatchObject({ code: "MaxBudgetReached" });
  expect(costly.statuses).toEqual(["error"]);
  expect(costly.requests).toHaveLength(2);
});

test("a condensed conversation goes on from its summary and the newest events", async () => {
  const { session, tell, requests, usage } = await openWithModel(
    streamed([{ content: "Twelve words were said." }]),
    streamed([{ content: "Thirteen." }]),
  );
  await session.append(await systemPromptEvent(session));
  for (let word = 1; word <= 12; word += 1) await tell(`Word ${word}`);
  await condense(session);
  expect(usage.at(-1)?.[1].accumulated_token_usage?.per_turn_token).toBeGreaterThan(100);
  await runAgent(session);
  expect(requests[1]?.messages.map((message) => message.content)).toEqual([
    expect.stringContaining("software engineer"),
    [
      "Word 1",
      "[Summary of the conversation so far]\nTwelve words were said.",
      ...Array.from({ length: 6 }, (_, index) => `Word ${index + 7}`),
    ].join("\n\n"),
  ]);
});

test("a model goes on although it has written more than it can read again", async () => {
  const tooLong = refused(400, "This model's maximum context length is 9 tokens.");
  const { session, tell, requests, statuses } = await openWithModel(
    streamed([toolCall("think", { thought: "Hm".repeat(9000) })]),
    tooLong,
    streamed([{ content: "It was asked." }]),
    tooLong,
    (response) => {
      void tell("Hurry.").then(() => streamed([{ content: "It has thought." }])(response));
    },
    streamed([{ content: "Done." }]),
    streamed([{ content: "I did hurry." }]),
  );
  await tell("Go.");
  await runAgent(session);
  expect(statuses).toEqual(["finished"]);
  expect(requests[5]?.messages).toMatchObject([
    { content: "Go.\n\n[Summary of the conversation so far]\nIt has thought.\n\nHurry." },
  ]);
});

test.each([
  [3, ["running 1", "running 2", "complete 2"]],
  [1, ["running 1", "capped 1"]],
])("a goal with %i rounds is pursued until the judge is content", async (maxIterations, states) => {
  const { session, events, statuses } = await open();
  await runGoal(session, { objective: "run: echo round", maxIterations });
  const goals = events.flatMap((event) => {
    if (event.kind !== "ConversationStateUpdateEvent") return [];
    const { status, iteration } = GoalState.parse(event.value);
    return [`${status} ${iteration}`];
  });
  expect(goals).toEqual(states);
  expect(statuses).toEqual(["finished"]);
});
