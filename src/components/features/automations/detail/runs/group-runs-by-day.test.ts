/*
 * Pins how groupRunsByDay folds streaks and labels days. The helpers turn a string of outcomes
 * into runs and the resulting days into short text, so each expectation reads as label and row.
 */
import { expect, test } from "vitest";
import type { AutomationRun } from "#/types/automation.ts";
import { groupRunsByDay } from "./group-runs-by-day.ts";

/**
 * Handed in as the current time, so that the year in a label and the day of runs without a time
 * don't depend on the clock.
 */
const NOW = new Date(2026, 11, 31, 12);

/** "+" stands for a success, "-" for a failure; the ids count from 0. */
const runsOf = (outcomes: string, date = new Date(2026, 11, 31, 9)): AutomationRun[] =>
  outcomes.split("").map((outcome, index) => ({
    id: String(index),
    status: outcome === "+" ? "COMPLETED" : "FAILED",
    started_at: date.toISOString(),
  }));

/**
 * A run shows as its id and a fold as "+" with its count, so "0 1 2 3 4 +2" means five runs and
 * two folded ones.
 */
const show = (runs: AutomationRun[], needed: string[] = [], showsAll = false) =>
  groupRunsByDay(runs, "en", { neededIds: new Set(needed), showsAll }, NOW).map(
    ({ label, rows }) => [
      label,
      rows.map((row) => (row.kind === "run" ? row.run.id : `+${row.runs.length}`)).join(" "),
    ],
  );

test.each([
  ["six successes", "++++++", [], "0 1 2 3 4 5"],
  ["seven", "+++++++", [], "0 1 2 3 4 +2"],
  ["seven, of which one is needed", "+++++++", ["6"], "0 1 2 3 4 5 6"],
  ["two streaks", "+++++++-++++++++", [], "0 1 2 3 4 +2 7 8 9 10 11 12 +3"],
  ["failures", "-------", [], "0 1 2 3 4 5 6"],
])("of %s, long rows are folded", (_case, outcomes, needed, rows) => {
  expect(show(runsOf(outcomes), needed)).toEqual([["Thursday, December 31", rows]]);
});

// The last seven successes would fold, but showsAll is true.
test("runs stand below their days, and those without a time below today", () => {
  const runs = [
    { id: "new", status: "PENDING", started_at: null } as const,
    ...runsOf("+"),
    ...runsOf("+++++++", new Date(2025, 11, 31)),
  ];
  expect(show(runs, [], true)).toEqual([
    ["Thursday, December 31", "new 0"],
    ["Wednesday, December 31, 2025", "0 1 2 3 4 5 6"],
  ]);
});
