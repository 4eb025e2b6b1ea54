// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import type { UiEvent } from "#/types/conversation-event.ts";
import { groupConversationRows, type GroupRow } from "./group-conversation-rows.ts";
import { getGroupKeys } from "./row-keys.ts";
import { useGroupOpenState } from "./row-open-state.ts";

/**
 * Each event's own id differs from its action_id, as 3+ does from 3. Steps are keyed by the
 * action_id, so the group keys below are built from 1 to 4.
 */
const results = ["1", "2", "3", "4"].map(
  (id) =>
    ({
      kind: "ObservationEvent",
      id: `${id}+`,
      source: "environment",
      timestamp: `2026-01-01T10:00:0${id}Z`,
      action_id: id,
      observation: { kind: "TerminalObservation" },
    }) as object as UiEvent,
);

test("a group stays as the reader left it when older steps join it", () => {
  const { result, rerender } = renderHook(
    (events: UiEvent[]) => {
      const [group] = groupConversationRows(events);
      return useGroupOpenState(getGroupKeys(group as GroupRow), []);
    },
    { initialProps: results.slice(2) },
  );
  // Steps 3 and 4 are loaded, so this is stored under group:3. Once step 2 joins, the group's own
  // key is 2, and the choice is found through the key of step 3.
  act(() => result.current.setOpen(true));
  rerender(results.slice(1));
  expect(result.current.isOpen).toBe(true);
  // Stored under group:2, while group:3 still says open. With all steps the keys run 1, 2, 3, 4,
  // and the first with an entry decides: 2, closed.
  act(() => result.current.setOpen(false));
  rerender(results);
  expect(result.current.isOpen).toBe(false);
});
