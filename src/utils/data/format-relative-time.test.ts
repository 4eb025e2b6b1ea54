/*
 * Checks the wording on both sides of each change of unit, against a fixed now, and which times
 * count as never set.
 */
import type { TFunction } from "i18next";
import { expect, it } from "vitest";
import { formatRelativeTime, isInvalidTimestamp } from "./format-relative-time.ts";

const HOUR = 60;
const DAY = 24 * HOUR;
const now = Date.parse("2024-05-20T12:00:00Z");
/**
 * Gives back the end of the key and the count, so that no translations are needed.
 */
const t = ((key: string, options?: { count: number }) =>
  `${key.replace("AUTOMATIONS$DETAIL$TIME_", "")} ${options?.count ?? ""}`.trim()) as TFunction;

// The date is written in the local zone. Counted from noon UTC, it stays May 12 wherever the
// offset is below twelve hours.
it.each([
  [-10, "JUST_NOW"],
  [0.9, "JUST_NOW"],
  [1, "MINUTES_AGO 1"],
  [DAY - 1, "HOURS_AGO 23"],
  [DAY, "YESTERDAY"],
  [2 * DAY - 1, "YESTERDAY"],
  [2 * DAY, "DAYS_AGO 2"],
  [7 * DAY - 1, "DAYS_AGO 6"],
  [8 * DAY, "May 12, 2024"],
])("tells an age of %d minutes as %s", (minutes, text) => {
  const dateTime = new Date(now - minutes * 60_000).toISOString();
  expect(formatRelativeTime(dateTime, "en", t, now)).toBe(text);
});

it("knows times that were never set", () => {
  // The epoch parses to 0 and "soon" to NaN, and both are falsy.
  const times = [undefined, null, "", "soon", "1970-01-01T00:00:00Z", "2024-05-01T00:00:00Z"];
  expect(times.map(isInvalidTimestamp)).toEqual([true, true, true, true, true, false]);
});
