/*
 * Checks the cleaning of stored pins, the moving of one pin next to another and the side on which
 * a dropped card lands. A move onto itself or with an unknown id keeps the order.
 */
import { expect, test } from "vitest";
import {
  type DropPosition,
  getDropPosition,
  movePinnedAutomation,
  normalizePinnedAutomationIds,
} from "./pinned-automations.ts";

test("reads whatever was stored", () => {
  expect(normalizePinnedAutomationIds(["a", "", 3, "a", "b"])).toEqual(["a", "b"]);
  expect(normalizePinnedAutomationIds({ a: 1 })).toEqual([]);
});

test.each<[string, string, DropPosition, string]>([
  ["a", "c", "after", "bca"],
  ["c", "a", "before", "cab"],
  ["a", "b", "before", "abc"],
  ["a", "a", "after", "abc"],
  ["a", "gone", "after", "abc"],
  ["gone", "a", "after", "abc"],
])("moves %s to %s, %s it", (moved, target, position, expected) => {
  expect(movePinnedAutomation(["a", "b", "c"], moved, target, position).join("")).toBe(expected);
});

// Within 0.3 of either end x decides, so 0.1 and 0.9 give "before"; in between, y does.
test.each<[number, number, DropPosition]>([
  [0.1, 0.9, "before"],
  [0.9, 0.1, "after"],
  [0.6, 0.4, "before"],
  [0.4, 0.6, "after"],
])("drops at %d, %d %s the card", (x, y, expected) => {
  expect(getDropPosition(x, y)).toBe(expected);
});
