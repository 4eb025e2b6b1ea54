/*
 * Condenses a page of runs into figures, and turns durations and statuses into texts, bar heights
 * and tones. summarizeAutomationRuns needs the newest run first, since it takes the first as the
 * latest. Two converters lead from the flat run state to the summary state and back; the
 * formatters that take a state read the latter and show a placeholder where a figure is missing.
 */
import type { AutomationRun, AutomationRunPage } from "#/types/automation.ts";
import type { AutomationRunState } from "./run-labels.ts";
import { isRunActive, isSuccessfulRun, type RunBadgeStatus } from "./run-outcome.ts";

export type AutomationRunSummary = {
  total: number;
  /** Null when only some of the runs are known. */
  completedTotal: number | null;
  latestRun: AutomationRun | null;
  recentRuns: AutomationRun[];
  /** From 0 to 1; null when none has finished. */
  recentSuccessRate: number | null;
  averageDurationMs: number | null;
};

export type AutomationRunSummaryState = {
  summary: AutomationRunSummary | null;
  isLoading: boolean;
  isError: boolean;
};

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/**
 * A missing text gives NaN, not an error. NaN fails every ordering comparison, and the checks
 * below rely on that.
 */
const toTime = (text: string | null | undefined): number => Date.parse(text ?? "");

export function summarizeAutomationRuns(page: AutomationRunPage): AutomationRunSummary {
  const { runs, total, status_counts } = page;
  // Cancelled and skipped runs do not touch the rate. A COMPLETED run that the agent calls failed
  // stays in the divisor without being a success.
  const finished = runs.filter(({ status }) => status === "COMPLETED" || status === "FAILED");
  const successes = finished.filter(isSuccessfulRun).length;
  // A missing time makes the difference NaN and a reversed pair makes it negative; the filter
  // drops both, so that one such run does not spoil the average.
  const durations = finished
    .map(({ started_at, completed_at }) => toTime(completed_at) - toTime(started_at))
    .filter((duration) => duration >= 0);
  // With a total of 9 and 5 runs at hand, completedTotal is null unless the page brings
  // status_counts.
  const knowsAll = total <= runs.length;
  return {
    total,
    completedTotal: status_counts ? (status_counts.COMPLETED ?? 0) : knowsAll ? successes : null,
    latestRun: runs[0] ?? null,
    recentRuns: runs,
    recentSuccessRate: finished.length > 0 ? successes / finished.length : null,
    averageDurationMs:
      durations.length > 0
        ? durations.reduce((sum, duration) => sum + duration, 0) / durations.length
        : null,
  };
}

export const toAutomationRunState = (
  state: AutomationRunSummaryState | undefined,
): AutomationRunState => ({
  latestRun: state?.summary?.latestRun ?? null,
  recentRuns: state?.summary?.recentRuns ?? [],
  total: state?.summary?.total,
  isLoading: state?.isLoading ?? false,
  isError: state?.isError ?? false,
});

export function toAutomationRunSummaryState({
  recentRuns,
  total = recentRuns.length,
  isLoading,
  isError,
}: AutomationRunState): AutomationRunSummaryState {
  // An empty list during loading or after an error says nothing and gives no summary; otherwise it
  // is a real zero. Runs already at hand keep their summary in either case.
  const isKnown = recentRuns.length > 0 || !(isLoading || isError);
  const summary = isKnown ? summarizeAutomationRuns({ runs: recentRuns, total }) : null;
  return { summary, isLoading, isError };
}

export function formatDurationMs(duration: number | null | undefined): string {
  if (duration == null || !Number.isFinite(duration)) return "—";
  if (duration < MINUTE) return `${Math.max(1, Math.round(duration / 1000))}s`;
  if (duration < HOUR) return `${Math.max(1, Math.round(duration / MINUTE))}m`;
  // 3.25 hours are 32.5 tenths, rounded to 33, hence "3.3h"; toFixed keeps the zero in "2.0h".
  return `${(Math.round((duration / HOUR) * 10) / 10).toFixed(1)}h`;
}

/**
 * Zero gives null here, where formatDurationMs would say "1s".
 */
export const formatRunDuration = (duration: number | null): string | null =>
  duration !== null && duration > 0 ? formatDurationMs(duration) : null;

export function formatRunCount(
  state: AutomationRunSummaryState | undefined,
  language: string,
): string {
  if (state?.summary) return state.summary.total.toLocaleString(language);
  // An absent state counts as still loading.
  return !state || state.isLoading ? "…" : "—";
}

export function formatSuccessRate(state: AutomationRunSummaryState | undefined): string {
  const rate = state?.summary?.recentSuccessRate;
  return rate == null ? "—" : `${Math.round(rate * 100)}%`;
}

export const formatAverageDuration = (state: AutomationRunSummaryState | undefined): string =>
  formatDurationMs(state?.summary?.averageDurationMs);

/** How long it took, or has been at it. */
export function getRunDurationMs(run: AutomationRun, now = Date.now()): number | null {
  const start = toTime(run.started_at);
  // Negated so that the NaN of a missing start is caught as well.
  if (!(start > 0)) return null;
  if (run.completed_at) {
    const duration = toTime(run.completed_at) - start;
    return duration >= 0 ? duration : null;
  }
  // A start ahead of the local clock gives 0, not a negative time. A run without an end that is no
  // longer active has no known length.
  return isRunActive(run) ? Math.max(0, now - start) : null;
}

const SHORTEST_MS = 1000;
const LONGEST_MS = 30 * MINUTE;

/** In pixels. Minutes and hours have to stand beside seconds. */
export function getRunBarHeight(duration: number | null): number {
  if (duration === null || duration <= 0) return 11;
  const shown = Math.min(Math.max(duration, SHORTEST_MS), LONGEST_MS);
  // A logarithmic scale from 6 to 15: one second gives 6, a minute 6 + 9 × 4.09 / 7.50 ≈ 10.9 and
  // so 11, and 30 minutes or more 15.
  return Math.round(6 + (9 * Math.log(shown / SHORTEST_MS)) / Math.log(LONGEST_MS / SHORTEST_MS));
}

export type RunTone = "success" | "danger" | "warning" | "running" | "pending" | "muted" | "border";

const BADGE_TONES: Partial<Record<RunBadgeStatus, RunTone>> = {
  COMPLETED: "success",
  success: "success",
  FAILED: "danger",
  failed: "danger",
  blocked: "warning",
  partial_success: "warning",
  unknown: "warning",
  RUNNING: "running",
  PENDING: "pending",
  CANCELLED: "muted",
};

/**
 * SKIPPED has no entry and so gets "border".
 */
export const getRunBarTone = (status: RunBadgeStatus): RunTone => BADGE_TONES[status] ?? "border";
