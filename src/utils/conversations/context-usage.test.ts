/*
 * Checks how token counts are shortened, and how the fill of a context window becomes a percentage
 * and a tone.
 */
import { expect, test } from "vitest";
import {
  contextTone,
  contextWindowPercent,
  formatTokenCount,
  toContextUsage,
} from "./context-usage.ts";
import { NO_TOKEN_USAGE } from "./usage-metrics.ts";

// 999_960 rounds to 1000 thousands, so it is written in millions rather than as "1000k".
test.each([
  [999, "999"],
  [1234, "1.2k"],
  [128_000, "128k"],
  [999_949, "999.9k"],
  [999_960, "1.0M"],
  [2_500_000, "2.5M"],
  [20_000_000, "20M"],
])("%d tokens are written as %s", (count, text) => {
  expect(formatTokenCount(count)).toBe(text);
});

// The limits belong to the milder tone: exactly 70 is neutral, exactly 90 a warning. 125 percent
// is capped at 100.
test.each([
  [140_000, 200_000, 70, "neutral"],
  [140_001, 200_000, 70.0005, "warning"],
  [180_000, 200_000, 90, "warning"],
  [250_000, 200_000, 100, "danger"],
  [10, 0, 0, "neutral"],
])("%d tokens of %d fill %d percent: %s", (tokens, contextWindow, percent, tone) => {
  expect(contextWindowPercent(tokens, contextWindow)).toBeCloseTo(percent, 6);
  expect(contextTone(contextWindowPercent(tokens, contextWindow))).toBe(tone);
});

test("nothing is full whose size nobody knows", () => {
  expect(toContextUsage({ ...NO_TOKEN_USAGE, per_turn_token: 5 })).toBeNull();
});
