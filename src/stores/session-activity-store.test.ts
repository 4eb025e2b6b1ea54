// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import {
  readEntries,
  sessionActivityKey,
  useSessionActivityStore,
} from "./session-activity-store.ts";

/**
 * These functions stay valid through all the tests, since the reset below replaces only the
 * entries.
 */
const { begin, observe, complete, transfer, setOpen, remove } = useSessionActivityStore.getState();
const key = sessionActivityKey("default-local", undefined, "abc");
const list = (of = key) => useSessionActivityStore.getState().entries[of] ?? [];
const phases = () => list().map(({ kind, phase }) => `${kind} ${phase}`);

beforeEach(() => useSessionActivityStore.setState({ entries: {} }));

test("a conversation starts once, and resumes when nothing else is under way", () => {
  expect(key).toBe('["default-local",null,"abc"]');
  begin(key, "initialize");
  begin(key, "initialize");
  observe(key, "WORKING", true);
  // READY leaves the attempt connecting, which still counts as under way, so the resume below is
  // refused.
  observe(key, "READY");
  const before = list();
  observe(key, "READY");
  // toBe, not toEqual: a repeated status must leave the very same list, so that nobody is
  // notified.
  expect(list()).toBe(before);
  begin(key, "resume");
  expect(phases()).toEqual(["initialize connecting"]);
  const first = list()[0]?.id ?? "";
  complete(key, first);
  begin(key, "initialize");
  begin(key, "resume", "event");
  observe(key, "READY");
  // The id belongs to the first attempt, which is no longer the last, so the resume stays
  // connecting until ERROR fails it.
  complete(key, first);
  observe(key, "ERROR");
  expect(phases()).toEqual(["initialize complete", "resume failed"]);
  expect(list()).toMatchObject([
    { steps: ["WORKING", "READY"], sandboxFromWarmPool: true },
    { steps: ["READY", "ERROR"], afterEventId: "event" },
  ]);
});

test("the attempts move on to the real conversation and survive a reload", () => {
  begin("placeholder", "initialize");
  setOpen("placeholder", list("placeholder")[0]?.id ?? "", true);
  transfer("placeholder", key);
  remove("placeholder");
  expect(list()).toMatchObject([{ kind: "initialize", open: true }]);

  const stored = sessionStorage.getItem("velquin-session-activity");
  // The round trip drops fields that are undefined, such as afterEventId, just as storage does.
  expect(readEntries(stored)).toEqual(JSON.parse(JSON.stringify({ [key]: list() })));
  // One unknown phase is enough to lose the key "other", while the sound key beside it stays.
  const broken = { entries: { [key]: list(), other: [{ ...list()[0], phase: "unknown" }] } };
  expect(Object.keys(readEntries(JSON.stringify(broken)))).toEqual([key]);
  expect([readEntries("[]"), readEntries(null)]).toEqual([{}, {}]);
});

test("the hundred and first conversation pushes the first one out", () => {
  // The loop runs from 0 to 100, which makes 101 keys, so "key 0" has to go.
  for (let index = 0; index <= 100; index += 1) begin(`key ${index}`, "initialize");
  const keys = Object.keys(useSessionActivityStore.getState().entries);
  expect([keys.length, keys[0], keys.at(-1)]).toEqual([100, "key 1", "key 100"]);
});
