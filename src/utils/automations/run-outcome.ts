/*
 * Derives what a run is shown as from its status and from the agent's report in
 * run_metadata.finish_tool_response. The report may have any shape, so its readers take it as
 * unknown and check it first. getRunOutcome brings the readings together: the report decides the
 * badge of a COMPLETED run only, and what else it holds is passed on as custom metadata. The
 * checks for success and failure follow that badge, not the raw status.
 */
import type { AutomationRun, AutomationRunStatus } from "#/types/automation.ts";
import { isInvalidTimestamp } from "#/utils/data/format-relative-time.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/** How the agent itself judges what it has done. */
export const TASK_OUTCOME_STATUSES = [
  "success",
  "partial_success",
  "blocked",
  "failed",
  "unknown",
] as const;
export type TaskOutcomeStatus = (typeof TASK_OUTCOME_STATUSES)[number];

/** What a run is shown as. Of one that went through, the agent's word counts. */
export type RunBadgeStatus = AutomationRunStatus | TaskOutcomeStatus;

export type AutomationRunOutcome = {
  badgeStatus: RunBadgeStatus;
  summary: string | null;
  taskOutcome: { status: TaskOutcomeStatus; outcomeSummary: string | null } | null;
  /** What the agent reported beyond that. */
  customTaskMetadata: unknown;
  customTaskMetadataText: string | null;
};

/**
 * Blank text and values of other types both become null, so callers have a single empty case.
 */
const trimmedText = (value: unknown): string | null =>
  (typeof value === "string" && value.trim()) || null;

const toTaskStatus = (status: string): TaskOutcomeStatus =>
  TASK_OUTCOME_STATUSES.find((known) => known === status) ?? "unknown";

const getFinishResponse = ({ run_metadata }: AutomationRun): unknown =>
  run_metadata?.finish_tool_response ?? null;

export function getFinishOutcomeSummary(run: AutomationRun): string | null {
  const response = getFinishResponse(run);
  return isRecord(response) ? trimmedText(response.outcome_summary) : null;
}

function getTaskOutcome(run: AutomationRun): AutomationRunOutcome["taskOutcome"] {
  const response = getFinishResponse(run);
  // A plain text, or a record without a textual status, is no judgement. getRunOutcome then shows
  // a completed run as "success".
  if (!isRecord(response) || typeof response.status !== "string") return null;
  return {
    status: toTaskStatus(response.status),
    outcomeSummary: trimmedText(response.outcome_summary),
  };
}

function getCustomTaskMetadata(run: AutomationRun): unknown {
  const response = getFinishResponse(run);
  // A report that is no record is passed on whole: "All well" becomes the metadata itself, and a
  // missing report stays null.
  if (!isRecord(response)) return response;
  const { status, outcome_summary: _summary, ...others } = response;
  if (Object.keys(others).length > 0) return others;
  // With no other fields, a status outside the known ones is kept, because toTaskStatus reduces it
  // to "unknown": a lone "odd" survives as { status: "odd" }.
  const isKnown = (TASK_OUTCOME_STATUSES as readonly unknown[]).includes(status);
  return status === undefined || status === null || isKnown ? null : { status };
}

function formatTaskMetadata(metadata: unknown): string | null {
  if (metadata === null || metadata === undefined) return null;
  if (typeof metadata === "string" && metadata.trim()) return metadata.trim();
  if (typeof metadata === "number" || typeof metadata === "boolean") return String(metadata);
  return JSON.stringify(metadata, null, 2);
}

export function getRunOutcome(run: AutomationRun): AutomationRunOutcome {
  const taskOutcome = getTaskOutcome(run);
  const customTaskMetadata = getCustomTaskMetadata(run);
  // Unless the run completed, its own status is the badge and error_detail the summary, even if
  // the agent left a report.
  const isCompleted = run.status === "COMPLETED";
  return {
    badgeStatus: isCompleted ? (taskOutcome?.status ?? "success") : run.status,
    summary: isCompleted ? getFinishOutcomeSummary(run) : trimmedText(run.error_detail),
    taskOutcome,
    customTaskMetadata,
    customTaskMetadataText: formatTaskMetadata(customTaskMetadata),
  };
}

export const isRunActive = (run: AutomationRun | null | undefined): boolean =>
  run?.status === "PENDING" || run?.status === "RUNNING";

/** Partial successes and runs that somebody has to look at are neither this nor failing. */
export const isSuccessfulRun = (run: AutomationRun): boolean =>
  ["COMPLETED", "success"].includes(getRunOutcome(run).badgeStatus);

/**
 * The badge can come from the run or from the report, so both spellings are listed. A COMPLETED
 * run that the agent calls blocked is failing too.
 */
export const isFailingRun = (run: AutomationRun): boolean =>
  ["FAILED", "failed", "blocked"].includes(getRunOutcome(run).badgeStatus);

/** When it ended, or else began. */
export function getRunTimestamp({ completed_at, started_at }: AutomationRun): string | null {
  // An empty completed_at counts as missing and falls through to started_at.
  const time = completed_at || started_at;
  return time && !isInvalidTimestamp(time) ? time : null;
}
