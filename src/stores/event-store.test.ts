/*
 * Drives the event store through its own actions and compares its two lists: the events, which
 * hold what was received, and the UI events, which hold what is shown. Small builders make events,
 * calls and answers, and an answer finds its call by id. The store is one for the whole file and
 * parts of it grow in place, so it is emptied before each test.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { useEventStore } from "./event-store.ts";

type Fields = Record<string, unknown>;

/** The time is one character, which orders as well as a date. */
const event = (id: string, timestamp: string, fields: Fields = {}) =>
  ({ id, timestamp, source: "agent", kind: "MessageEvent", ...fields }) as ConversationEvent;
const action = (id: string, timestamp: string, kind = "TerminalAction") =>
  event(id, timestamp, { action: { kind }, tool_name: "tool", tool_call_id: `call of ${id}` });
const observation = (action_id: string, timestamp: string, kind = "TerminalObservation") =>
  event(`answer to ${action_id}`, timestamp, {
    source: "environment",
    action_id,
    observation: { kind },
  });
const rejection = (action_id: string, timestamp: string) =>
  event(`no to ${action_id}`, timestamp, {
    source: "environment",
    action_id,
    rejection_reason: "No",
  });

const store = () => useEventStore.getState();
const idsOf = (list: Iterable<{ id: string }>) => Array.from(list, ({ id }) => id);
const getIds = () => idsOf(store().events);
const getUiIds = () => idsOf(store().uiEvents);
const receive = (...events: ConversationEvent[]) => events.forEach(store().addEvent);

beforeEach(() => store().clearEventsForConversation(null));

test("whatever way a conversation arrives, it has each event once, in order, and one entry a call", () => {
  const history = Array.from({ length: 300 }, (_, turn) => {
    // Times are compared as strings, so they need equal length: turn 12, step 3 gives 00123.
    // Without the zeros, 100 would come before 20.
    const time = (step: number) => String(turn * 10 + step).padStart(5, "0");
    return [
      event(`question ${turn}`, time(0)),
      action(`run ${turn}`, time(1)),
      action(`think ${turn}`, time(2), "ThinkAction"),
      observation(`run ${turn}`, time(3)),
      turn % 2 > 0
        ? observation(`think ${turn}`, time(4), "ThinkObservation")
        : rejection(`think ${turn}`, time(4)),
      event(`early state ${turn}`, time(5), { kind: "ACPToolCallEvent", tool_call_id: turn }),
      event(`late state ${turn}`, time(6), { kind: "ACPToolCallEvent", tool_call_id: turn }),
    ];
  }).flat();
  // Of 7 events a turn 4 are shown: the question, the thought, the answer in place of its run, and
  // the late state in place of the early one with the same tool_call_id. That makes 1200 of 2100.
  const shown = history.filter(
    ({ id }) => !/^(run|answer to think|no to think|early state)/.test(id),
  );

  // Each of these steps visits every event.
  for (const step of [11, 13, 17, 2099]) {
    store().clearEventsForConversation(`in steps of ${step}`);
    // The steps share no factor with 2100, so no index comes twice. 2099 runs backwards: 0, 2099,
    // 2098 and so on.
    const mixed = history.flatMap((_, index) => history[(index * step) % history.length] ?? []);
    // The deliveries overlap: items 300 to 399 of the mix come in the older page and again one by
    // one, and the first 100 of the history come once more at the end. The ids keep them single.
    store().addEvents(history.slice(-50), { nextPageId: "older", hasMore: true });
    store().addEvents(mixed.slice(0, 400), { nextPageId: null, hasMore: true, prepend: true });
    receive(...mixed.slice(300), ...history.slice(0, 100));

    expect(getIds()).toEqual(idsOf(history));
    // Both sides are sorted by id, since the shown order isn't that of the events: an answer with
    // time 3 takes the place of its run at time 1, before the thought at time 2.
    expect(getUiIds().toSorted()).toEqual(idsOf(shown).toSorted());
  }
});

test("an answer stands where its call began, also in a history that is read anew", () => {
  receive(action("one", "1"), action("two", "2"), observation("one", "4"));
  expect(getUiIds()).toEqual(["answer to one", "two"]);
  // Time 3 lies before the answer's time 4 but after the start of both calls, so the two lists
  // place this event differently.
  receive(event("late", "3"));
  expect(getUiIds()).toEqual(["answer to one", "two", "late"]);
  expect(getIds()).toEqual(["one", "two", "late", "answer to one"]);

  const history = [...store().events];
  store().clearEventsForConversation("the same");
  // The page border parts the answer from its call: the newest page has late and the answer, and
  // the start is known only once the older page brings the call.
  store().addEvents(history.slice(2), { nextPageId: "older", hasMore: true });
  store().addEvents(history.slice(0, 2), { nextPageId: null, hasMore: false, prepend: true });
  expect(getUiIds()).toEqual(["answer to one", "two", "late"]);
});

test("events without a time come last, and those of one moment as they came, older pages first", () => {
  receive(event("timeless", ""), event("b", "5"), event("c", "5"));
  store().addEvents([event("d", "5")]);
  // These have the same time as b, c and d, but an older page goes before them and keeps its own
  // order.
  store().addEvents([event("0", "5"), event("a", "5")], {
    nextPageId: null,
    hasMore: false,
    prepend: true,
  });
  expect(getIds()).toEqual(["0", "a", "b", "c", "d", "timeless"]);
  expect(getUiIds()).toEqual(getIds());
});

test("the newest page doesn't move the place from which older ones are loaded", () => {
  const newest = [event("b", "2")];
  store().addEvents(newest, { nextPageId: "1", hasMore: true });
  // An empty page still counts: it records that nothing older is left.
  store().addEvents([], { nextPageId: null, hasMore: false, prepend: true });
  const before = store();
  store().addEvents(newest, { nextPageId: "1", hasMore: true });
  expect(store()).toBe(before);
  expect(before.historyPagination).toEqual({
    nextPageId: null,
    hasMore: false,
    hasLoadedOlder: true,
  });
});

test("what is known already wakes nobody", () => {
  receive(event("a", "1"));
  const onChange = vi.fn<() => void>();
  const unsubscribe = useEventStore.subscribe(onChange);
  receive(event("a", "9"));
  store().addEvents([event("a", "9")]);
  store().openStreamingSlot({ item_id: "a" });
  store().appendStreamingDeltas([{ item_id: "a", kind: "text", content: "again" }]);
  store().abortStreamingSlot("a");
  store().clearStreamingSlots();
  unsubscribe();
  expect(onChange).not.toHaveBeenCalled();
});

describe("text that is still being written", () => {
  const write = (item_id: string, content: string, fields: Fields = {}) =>
    store().appendStreamingDeltas([{ item_id, kind: "text", content, ...fields }]);
  const getSlot = (id: string) => store().uiEvents.findLast((entry) => entry.id === id);

  test("grows in its place, which the finished event takes", () => {
    receive(event("question", "1", { seq: 0 }), event("later", "3", { seq: 2 }));
    // Zero is a real anchor: the slot goes behind the question with seq 0 and takes its time, 1.
    store().openStreamingSlot({ item_id: "answer", anchor_seq: 0 });
    write("answer", "Hel");
    write("answer", "lo");
    write("answer", "Hm", { kind: "reasoning" });
    expect(getUiIds()).toEqual(["question", "answer", "later"]);
    expect(getSlot("answer")).toMatchObject({
      timestamp: "1",
      content: "Hello",
      reasoning_content: "Hm",
    });
    expect(getIds()).toEqual(["question", "later"]);

    receive(event("answer", "2"));
    expect(getUiIds()).toEqual(["question", "answer", "later"]);
    expect(getSlot("answer")?.kind).toBe("MessageEvent");
  });

  test("a new attempt begins anew, and nothing of the old one counts any more", () => {
    write("answer", "Fir");
    write("answer", "Second", { attempt: 2 });
    // Without an attempt number this counts as older than attempt 2 and is dropped, and so is the
    // opening below.
    write("answer", "st");
    store().openStreamingSlot({ item_id: "answer" });
    store().abortStreamingSlot("answer", 1);
    expect(getSlot("answer")).toMatchObject({ attempt: 2, content: "Second" });
    store().openStreamingSlot({ item_id: "answer", attempt: 3 });
    expect(getSlot("answer")).toMatchObject({ attempt: 3, content: null, reasoning_content: null });
    store().abortStreamingSlot("answer", 3);
    expect(getUiIds()).toEqual([]);
  });

  test("an anchor that isn't shown leaves it before what came later from the same agent", () => {
    receive(
      event("a", "1", { seq: 1 }),
      event("plan", "2", { seq: 9, isFromPlanningAgent: true }),
      event("b", "3", { seq: 4 }),
      event("c", "4", { seq: 5 }),
    );
    // No event has seq 3. The slot goes before b, the first of the same agent with a higher seq;
    // the plan's 9 belongs to another agent and is passed over.
    store().openStreamingSlot({ item_id: "answer", anchor_seq: 3 });
    expect(getUiIds()).toEqual(["a", "plan", "answer", "b", "c"]);
    expect(getSlot("answer")?.timestamp).toBe("1");
  });

  test("goes with the connection of its agent only", () => {
    store().openStreamingSlot({ item_id: "plan" }, { isFromPlanningAgent: true });
    store().openStreamingSlot({ item_id: "one" });
    store().openStreamingSlot({ item_id: "two" });
    store().clearStreamingSlots();
    expect(getUiIds()).toEqual(["plan"]);
    store().clearStreamingSlots(true);
    expect(getUiIds()).toEqual([]);
  });
});
