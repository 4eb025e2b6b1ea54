/*
 * Checks where fitItemCount changes its answer by a single pixel.
 */
import { expect, test } from "vitest";
import { fitItemCount } from "./fit-item-count.ts";

// Three widths of 50: two end at 104, and the gap and button add 40, so 144 fits two and 143 one.
test.each([
  { widths: [], available: 100, count: 0 },
  { widths: [50, 50], available: 0, count: 2 },
  { widths: [50, 50], available: 104, count: 2 },
  { widths: [50, 50], available: 103, count: 1 },
  { widths: [50, 50, 50], available: 144, count: 2 },
  { widths: [50, 50, 50], available: 143, count: 1 },
  { widths: [120, 10], available: 100, count: 0 },
])("$count of the items $widths fit into $available pixels", ({ widths, available, count }) => {
  expect(fitItemCount(widths, available, { gap: 4, buttonWidth: 36 })).toBe(count);
});
