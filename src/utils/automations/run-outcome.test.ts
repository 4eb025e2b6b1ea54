/*
 * Checks the way from a raw run to its outcome, its health and the figures over several runs. The
 * helpers build minimal runs that are COMPLETED by default, one of them with an agent's report in
 * run_metadata. Each row of the table sends the same run through getRunOutcome and
 * getAutomationRunHealth, so the two readings are held together.
 */
import { expect, test } from "vitest";
import type { AutomationRun } from "#/types/automation.ts";
import { getAutomationRunHealth } from "./run-labels.ts";
import { getRunOutcome } from "./run-outcome.ts";
import {
  formatDurationMs,
  getRunBarHeight,
  getRunDurationMs,
  summarizeAutomationRuns,
} from "./run-summary.ts";

const run = (fields: Partial<AutomationRun>): AutomationRun => ({
  id: "r",
  status: "COMPLETED",
  ...fields,
});
const finished = (finish_tool_response: unknown) => run({ run_metadata: { finish_tool_response } });

test.each<[AutomationRun, object, string]>([
  [run({}), { badgeStatus: "success", summary: null, customTaskMetadata: null }, "success"],
  [
    finished({ status: "partial_success", outcome_summary: " Half ", files: 2 }),
    { badgeStatus: "partial_success", summary: "Half", customTaskMetadata: { files: 2 } },
    "warning",
  ],
  [
    finished({ status: "odd" }),
    { badgeStatus: "unknown", customTaskMetadata: { status: "odd" } },
    "warning",
  ],
  [
    finished("All well"),
    { badgeStatus: "success", taskOutcome: null, customTaskMetadataText: "All well" },
    "success",
  ],
  [
    run({ status: "FAILED", error_detail: " No disk " }),
    { badgeStatus: "FAILED", summary: "No disk" },
    "failed",
  ],
  [run({ status: "CANCELLED" }), { badgeStatus: "CANCELLED" }, "unknown"],
])("a run is judged by what the agent said of it: case %#", (latestRun, outcome, health) => {
  // Only the fields that a row names are compared, so a row can leave out the rest.
  expect(getRunOutcome(latestRun)).toMatchObject(outcome);
  expect(getAutomationRunHealth({ latestRun, isLoading: false, isError: false })).toBe(health);
});

test("a summary counts what has finished, and only durations that can be", () => {
  const at = (seconds: number) => new Date(Date.UTC(2026, 0, 1, 0, 0, seconds)).toISOString();
  const running = run({ status: "RUNNING", started_at: at(0) });
  // Completed by its status but failed by the agent's report, with an end before its start: it
  // counts as finished without success, and its duration is left out.
  const backwards = { ...finished({ status: "failed" }), started_at: at(9), completed_at: at(0) };
  const runs = [
    running,
    run({ started_at: at(0), completed_at: at(10) }),
    run({ started_at: at(0), completed_at: at(20) }),
    backwards,
    run({ status: "FAILED", started_at: null }),
  ];
  // Four runs have finished and two of them succeeded, which gives 0.5. Only the runs of 10 and 20
  // seconds have a usable duration, hence 15 seconds on average.
  const summary = {
    total: 5,
    completedTotal: 2,
    recentSuccessRate: 0.5,
    averageDurationMs: 15_000,
  };
  expect(summarizeAutomationRuns({ runs, total: 5 })).toMatchObject(summary);
  // Nine runs exist but five are given, so the successes stay unknown until status_counts tells
  // them.
  expect(summarizeAutomationRuns({ runs, total: 9 }).completedTotal).toBeNull();
  const status_counts = { COMPLETED: 7 };
  expect(summarizeAutomationRuns({ runs, total: 9, status_counts }).completedTotal).toBe(7);
  expect(getRunDurationMs(running, Date.parse(at(3)))).toBe(3000);
  expect(getRunDurationMs(backwards)).toBeNull();
});

test("durations are short to read, and their bars comparable", () => {
  const hour = 3_600_000;
  // Halves round up: 1.5 minutes read as 2m and 3.25 hours as 3.3h, while 400 ms is lifted to one
  // second.
  const texts = [400, 90_000, 2.5 * hour, 3.25 * hour, null].map(formatDurationMs);
  expect(texts).toEqual(["1s", "2m", "2.5h", "3.3h", "—"]);
  // 500 ms and two hours lie outside the scale and get its lowest and highest bar.
  const heights = [null, 500, 10_000, 60_000, 300_000, 2 * hour].map(getRunBarHeight);
  expect(heights).toEqual([11, 6, 9, 11, 13, 15]);
});
