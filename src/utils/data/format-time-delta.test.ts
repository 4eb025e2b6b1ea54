/*
 * Checks where an age moves on to the next unit, and in which zone a time is read.
 */
import { expect, it } from "vitest";
import { formatTimeDelta } from "./format-time-delta.ts";

const now = Date.parse("2024-05-01T12:00:00Z");
const DAY = 86_400;

// A month counts as 30 days and a year as twelve of those, so 360 days make a year.
it.each([
  [-5, "0s"],
  [59, "59s"],
  [60, "1m"],
  [3599, "59m"],
  [DAY, "1d"],
  [29 * DAY, "29d"],
  [30 * DAY, "1mo"],
  [359 * DAY, "11mo"],
  [360 * DAY, "1y"],
])("shows an age of %d seconds as %s", (seconds, text) => {
  expect(formatTimeDelta(new Date(now - seconds * 1000), now)).toBe(text);
});

// Ten o'clock at +02:00 is 08:00 UTC, four hours before noon.
it.each([
  ["2024-05-01T10:00:00", "2h"],
  ["2024-05-01T10:00:00.123456Z", "1h"],
  ["2024-05-01T10:00:00+02:00", "4h"],
  ["nonsense", ""],
])("reads %s in its zone, else as UTC", (dateTime, text) => {
  expect(formatTimeDelta(dateTime, now)).toBe(text);
});
