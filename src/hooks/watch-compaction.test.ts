/*
 * Runs watchCompaction against the real event and metrics stores: each test starts a watch,
 * changes the stores or aborts, then checks the answer. An old condensation and a figure of
 * 150,000 are set up before each test.
 */
import { beforeEach, expect, test } from "vitest";
import { useEventStore } from "#/stores/event-store.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { NO_TOKEN_USAGE } from "#/utils/conversations/usage-metrics.ts";
import { watchCompaction } from "./watch-compaction.ts";

/**
 * The id is also the last digit of the seconds, so it has to be a single digit.
 */
const addEvent = (id: number, kind: string) =>
  useEventStore.getState().addEvent({
    id: `${id}`,
    kind,
    source: "environment",
    timestamp: `2026-01-01T00:00:0${id}`,
  } as object as ConversationEvent);

const report = (per_turn_token: number, conversationId = "open") =>
  useMetricsStore.getState().setMetrics(
    {
      cost: 0,
      max_budget_per_task: null,
      usage: { ...NO_TOKEN_USAGE, per_turn_token },
      usage_breakdown: null,
    },
    conversationId,
  );

function watch(signal = new AbortController().signal) {
  // The newest event is taken at this call, so whatever should count as new must be added
  // afterwards.
  return watchCompaction({
    conversationId: "open",
    beforeToken: 150_000,
    lastEvent: useEventStore.getState().events.at(-1),
    signal,
    quietMs: 20,
    timeoutMs: 200,
  });
}

beforeEach(() => {
  useEventStore.getState().clearEventsForConversation("open");
  report(150_000);
  addEvent(1, "Condensation");
});

test("tells what the shorter history fills, as soon as the conversation reports it", async () => {
  const result = watch();
  // Less than before says nothing while the history is still the old one.
  report(140_000);
  // Without this the condensation would end the watch at once with 140,000.
  report(150_000);
  addEvent(2, "Condensation");
  report(10, "its planner");
  report(40_000);
  expect(await result).toBe(40_000);
});

test("a shorter history may fill as much", async () => {
  const result = watch();
  addEvent(2, "Condensation");
  // No smaller figure comes, so the quiet time of 20 ms ends the wait.
  expect(await result).toBe(150_000);
});

test("an old condensation doesn't count", async () => {
  const result = watch();
  addEvent(2, "MessageEvent");
  expect(await result).toBeNull();
});

test.each([
  ["the visit", (visit: AbortController) => visit.abort()],
  ["a refusal of the model", () => addEvent(2, "ConversationErrorEvent")],
])("ends with %s", async (_, end) => {
  const visit = new AbortController();
  const start = performance.now();
  const result = watch(visit.signal);
  end(visit);
  expect(await result).toBeNull();
  // Below the timeout of 200 ms, which would also answer null.
  expect(performance.now() - start).toBeLessThan(150);
});
