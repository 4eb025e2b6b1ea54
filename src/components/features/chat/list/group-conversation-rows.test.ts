/*
 * Checks how events fold into rows, by writing the rows as short strings and comparing those.
 * Small builders make the events, and an event's id doubles as its time in seconds, so ids must be
 * numbers in ascending order wherever time matters. The tables cover folding, thoughts, reasoning
 * and session starts, with a minSize of 1 where single steps should show as groups. The last test
 * feeds one incremental builder a growing conversation and holds it against grouping the whole at
 * once.
 */
import { describe, expect, test } from "vitest";
import type { SessionActivityEntry } from "#/stores/session-activity-store.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import { createRowBuilder } from "./build-conversation-rows.ts";
import {
  type ConversationRow,
  getGroupParts,
  groupConversationRows,
} from "./group-conversation-rows.ts";
import { getRowKey } from "./row-keys.ts";

type Fields = Record<string, unknown>;
/**
 * parseInt ignores a trailing plus, so the result "1+" has the same time as its call "1": one
 * second after the epoch.
 */
const event = (kind: string, id: string, fields: Fields) =>
  ({ kind, id, timestamp: new Date(parseInt(id) * 1000).toISOString(), ...fields }) as UiEvent;
/**
 * The extra fields go into llm_message, not onto the event, since a message's reasoning is read
 * from there.
 */
const say = (source: string, id: string, text = "Hello", fields: Fields = {}) =>
  event("MessageEvent", id, {
    source,
    llm_message: { role: source, content: [{ type: "text", text }], ...fields },
  });
const act = (id: string, fields: Fields = {}) =>
  event("ActionEvent", id, {
    source: "agent",
    tool_name: "terminal",
    tool_call_id: `call-${id}`,
    action: { kind: "TerminalAction" },
    thought: [],
    thinking_blocks: [],
    ...fields,
  });
/**
 * Carries no thought or reasoning of its own. Those are found through action_id, if the call is in
 * the action map.
 */
const result = (action: UiEvent, kind = "TerminalObservation") =>
  event("ObservationEvent", `${action.id}+`, {
    source: "environment",
    action_id: action.id,
    tool_call_id: `call-${action.id}`,
    observation: { kind },
  });
/**
 * By default a hook that failed without blocking, which is the kind that never folds. Tests
 * override blocked to get one that can.
 */
const hook = (id: string, fields: Fields) =>
  event("HookExecutionEvent", id, { source: "hook", success: false, blocked: false, ...fields });
const withThought = (text: string) => ({ thought: [{ type: "text", text }] });

/** Groups stand in brackets, reasoning in parentheses. */
function describeRow(row: ConversationRow): string {
  if (row.kind === "single") return row.event.id;
  if (row.kind === "thought") return `thought ${row.action.id}`;
  // A reasoning entry has no event, which tells it from a step. At an equal index it sorts before
  // the step, hence "(2) 2+".
  const parts = getGroupParts(row).map((part) =>
    "event" in part ? part.event.id : `(${part.id})`,
  );
  return `[${[row.session?.id, ...parts].filter(Boolean).join(" ")}]`;
}
const describeRows = (rows: readonly ConversationRow[]) => rows.map(describeRow).join(" | ");

/**
 * These three calls are also in the action map of the table below, so a case can hold a result
 * without its call and still get the call's thought or reasoning.
 */
const action1 = act("1", withThought("First"));
const action2 = act("2", { reasoning_content: "Because" });
const question = act("3", { action: { kind: "AskUserAction" } });

test.each<[string, UiEvent[], string]>([
  [
    "steps fold together",
    [say("user", "0"), act("1"), act("2"), say("agent", "3")],
    "0 | [1 2] | 3",
  ],
  ["a thought parts them", [act("0"), result(action1), act("2")], "[0] | thought 1 | [1+ 2]"],
  ["a thought shows once", [result(action1), result(action1)], "thought 1 | [1+ 1+]"],
  ["reasoning joins its steps", [act("1"), result(action2)], "[1 (2) 2+]"],
  [
    "an agent's reasoning stands before its message",
    [act("1"), say("agent", "2", "Hi", { reasoning_content: "So" })],
    "[1 (2)] | 2",
  ],
  ["a message may be thoughts alone", [say("agent", "1", "<think>So</think>")], "[(1)]"],
  ["a blocked hook alone isn't folded", [hook("1", { blocked: true })], "1"],
  ["a failed hook never is", [act("1"), hook("2", {}), act("3")], "[1] | 2 | [3]"],
  ["a question has its own row", [act("1"), result(question, "AskUserObservation")], "[1] | 3+"],
  ["a reaction has none", [result(act("9"), "ReactionObservation")], ""],
])("%s", (_rule, events, rows) => {
  // Given explicitly, this map replaces the one that would be built from the events. Call 9 is
  // left out on purpose of neither list: its result simply finds no action.
  const actions = new Map([action1, action2, question].map((action) => [action.id, action]));
  const grouped = groupConversationRows(events, { minSize: 1, actions: actions as never });
  expect(describeRows(grouped)).toBe(rows);
});

test.each<[string, Fields?]>([
  ["FileEditor", { command: "create", path: "notes.md" }],
  ["PlanningFileEditor"],
  ["TaskTracker"],
  ["AskUser"],
  ["Think"],
  ["Finish", { message: "Done" }],
  ["Reaction"],
  ["SwitchLLM"],
  ["Terminal"],
])("what the agent says and thinks with %s stays, once", (tool, fields = {}) => {
  const call = act("1", {
    ...withThought("Now this"),
    reasoning_content: "Hm",
    action: { kind: `${tool}Action`, ...fields },
  });
  const actions = new Map([[call.id, call]]) as never;
  // The call and its result are grouped separately, as either may be the one event that is there.
  for (const event of [call, result(call, `${tool}Observation`)]) {
    const rows = describeRows(groupConversationRows([event], { minSize: 1, actions }));
    // A step that folds gives "[(1) 1]" and one with its own row "[(1)] | 1". Both match, while a
    // second parenthesis, meaning reasoning shown twice, does not.
    expect(rows).toMatch(/^thought 1 \| \[\(1\)[^(]*$/);
  }
});

test("last words that are also those of the call are said once", () => {
  const call = act("1", {
    ...withThought("Done."),
    action: { kind: "FinishAction", message: "Done." },
  });
  expect(describeRows(groupConversationRows([call]))).toBe("1");
});

test("fewer steps than asked for stand each for itself", () => {
  // The default minimum is 2: step 1 is alone before the message and stays single, while 3 and 4
  // make a group.
  const events = [act("1"), say("user", "2"), act("3"), act("4")];
  expect(describeRows(groupConversationRows(events))).toBe("1 | 2 | [3 4]");
  expect(() => groupConversationRows(events, { minSize: 0 })).toThrow("minSize must be at least 1");
});

describe("a session begins", () => {
  const startedAt = 13_000;
  // The ids are seconds, so the start at 13,000 ms falls on message 13. With the anchor "gone" the
  // search by time finds index 3, and as a user message stands there, the session moves on to
  // index 4, before step 14.
  const events = [say("agent", "10"), say("user", "11"), act("12"), say("user", "13"), act("14")];
  test.each<[string, Partial<SessionActivityEntry>, string]>([
    ["after the first message", { kind: "initialize" }, "10 | 11 | [s 12] | 13 | [14]"],
    ["after its event", { afterEventId: "12" }, "10 | 11 | [12] | 13 | [s 14]"],
    ["after the last event", { afterEventId: "14" }, "10 | 11 | [12] | 13 | [14] | [s]"],
    ["after the message that woke it", { afterEventId: "gone" }, "10 | 11 | [12] | 13 | [s 14]"],
    ["at the end", { startedAt: startedAt + 60_000 }, "10 | 11 | [12] | 13 | [14] | [s]"],
  ])("%s", (_place, fields, rows) => {
    // The fields come last, so a case can replace the kind or the start time.
    const session = { id: "s", kind: "resume", startedAt, ...fields } as SessionActivityEntry;
    const grouped = groupConversationRows(events, { minSize: 1, sessions: [session] });
    expect(describeRows(grouped)).toBe(rows);
  });
});

test("a step keeps its row when its result arrives", () => {
  const keysOf = (events: UiEvent[]) =>
    groupConversationRows(events, { minSize: 1 }).map((row) => getRowKey(row));
  // The result has the id "1+" and its call isn't in the list, so equal keys show that a key
  // doesn't hang on the event's id alone.
  expect(keysOf([act("1"), act("2")])).toEqual(keysOf([result(act("1")), act("2")]));
});

test("however a conversation grows, its rows are those of the whole, and old ones stay", () => {
  // Seven events with the ids start to start + 6. Whether start is odd or divisible by 4 varies
  // the agent's reasoning and the hook, so that turns don't all group alike.
  const turn = (start: number): UiEvent[] => {
    const [first, second, third] = [start + 1, start + 2, start + 4].map((id) => String(id));
    const calls = [
      act(String(first)),
      act(String(second), withThought("Next")),
      act(String(third), { reasoning_content: "Hm" }),
    ];
    return [
      say("user", String(start)),
      ...calls.slice(0, 2).map((call) => result(call)),
      say("agent", String(start + 3), "Hi", start % 2 > 0 ? { reasoning_content: "So" } : {}),
      ...calls.slice(2),
      hook(String(start + 5), { blocked: start % 4 === 0 }),
      say("agent", String(start + 6), "<think>So</think>"),
    ];
  };
  // Steps of 7 keep the ids of the turns apart: 12 turns give 84 events with the ids 100 to 183.
  const all = Array.from({ length: 12 }, (_, index) => turn(100 + index * 7)).flat();
  // Event 131 is the agent's message in the fifth turn. Until it has come there is no anchor and
  // no start time to compare, so the session stands at the end and moves along as events arrive.
  const session = { id: "s", kind: "resume", afterEventId: "131" } as SessionActivityEntry;
  const versions = [
    ...all.map((_, index) => all.slice(0, index + 1)),
    // An event comes late, one is replaced, and the last ones go.
    all.toSpliced(40, 0, act("999")),
    all.with(60, act("998")),
    all.slice(0, 30),
    all,
  ];

  // One builder serves all versions, so each call can start from what the call before it left
  // behind.
  const build = createRowBuilder();
  let before = build([], [], new Map());
  for (const events of versions) {
    const rows = build(events, [session], new Map());
    const whole = groupConversationRows(events, {
      minSize: 1,
      sessions: [session],
      actions: new Map(),
    });
    expect(rows.map(({ row }) => row)).toEqual(whole);
    before = rows;
  }
  // The whole conversation was the last version, so before holds its rows and one more message
  // follows them.
  const [first, ...others] = build([...all, say("user", "997")], [session], new Map());
  expect(first).toBe(before[0]);
  // The last place is the new message. Before it stands the reasoning of event 183, whose group
  // the message closes without changing, so the same object must come back.
  expect(others.at(-2)).toBe(before.at(-1));
});
