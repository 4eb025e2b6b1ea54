// @vitest-environment jsdom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { useEventStore } from "#/stores/event-store.ts";
import { type GoalStatusValue, useGoalStore } from "#/stores/goal-store.ts";
import { GoalStatusMessage } from "./goal-status-message.tsx";

afterEach(cleanup);

const RUNNING: GoalStatusValue = {
  status: "running",
  active: true,
  objective: "All tests pass",
  iteration: 1,
  max_iterations: 5,
};
/**
 * The only state that can be resumed, and then only while no goal is active.
 */
const INTERRUPTED: GoalStatusValue = { ...RUNNING, status: "interrupted", active: false };

/**
 * Both updates carry the same value, so only their ids and times can tell the older line from the
 * newer one.
 */
const createUpdate = (id: string, timestamp: string) => ({
  id,
  timestamp,
  kind: "ConversationStateUpdateEvent" as const,
  source: "environment" as const,
  key: "goal",
  value: INTERRUPTED,
});

// Each case names the text that the button should have, or null for no button. An update that
// isn't the newest, a goal that is running now and a capped goal each take the offer to resume
// away, while a line without an event id counts as current.
test.each<
  [
    offer: string | null,
    shown: GoalStatusValue,
    eventId: string | undefined,
    current: GoalStatusValue,
  ]
>([
  [I18nKey.GOAL$STOP, RUNNING, undefined, RUNNING],
  [I18nKey.GOAL$RESUME, INTERRUPTED, undefined, INTERRUPTED],
  [I18nKey.GOAL$RESUME, INTERRUPTED, "newer", INTERRUPTED],
  [null, INTERRUPTED, "older", INTERRUPTED],
  [null, INTERRUPTED, "newer", RUNNING],
  [null, { ...INTERRUPTED, status: "capped" }, "newer", INTERRUPTED],
])("offers %s", (offer, shown, eventId, current) => {
  useEventStore
    .getState()
    .addEvents([
      createUpdate("older", "2026-01-01T10:00:00Z"),
      createUpdate("newer", "2026-01-01T11:00:00Z"),
    ]);
  // Sets the goal of the same conversation that the navigation below names; otherwise the running
  // goal in the fifth case would not be found.
  useGoalStore.getState().setStatus("c1", current);
  const navigation = {
    currentPath: "/conversations/c1",
    conversationId: "c1",
    isNavigating: false,
    navigate() {},
  };
  render(
    <QueryClientProvider client={new QueryClient()}>
      <NavigationProvider value={navigation}>
        <GoalStatusMessage status={shown} eventId={eventId} />
      </NavigationProvider>
    </QueryClientProvider>,
  );
  // Compares with the key itself, so the test relies on t giving keys back untranslated.
  expect(screen.queryByRole("button")?.textContent ?? null).toBe(offer);
});
