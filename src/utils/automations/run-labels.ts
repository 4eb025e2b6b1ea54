/*
 * Maps runs to translation keys and to a coarser health. Both start from the badge status that
 * getRunOutcome derives, so a completed run is labelled by what the agent reported.
 * getAutomationRunHealth ignores the run while loading or after an error, whereas
 * getRunStateStatusLabelKey still labels a known run during loading and lets only an error hide
 * it.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import type { AutomationRun, AutomationRunStatus } from "#/types/automation.ts";
import { getRunOutcome, type RunBadgeStatus } from "./run-outcome.ts";

/**
 * The full Record makes the compiler demand a label for each new badge status. Upper-case keys
 * stem from the run and lower-case ones from the agent's report, which is why COMPLETED and
 * success share a label.
 */
const STATUS_LABEL_KEYS: Record<RunBadgeStatus, I18nKey> = {
  COMPLETED: I18nKey.AUTOMATIONS$DETAIL$SUCCESSFUL,
  success: I18nKey.AUTOMATIONS$DETAIL$SUCCESSFUL,
  FAILED: I18nKey.AUTOMATIONS$DETAIL$FAILED,
  failed: I18nKey.AUTOMATIONS$DETAIL$FAILED,
  PENDING: I18nKey.AUTOMATIONS$DETAIL$PENDING,
  RUNNING: I18nKey.AUTOMATIONS$DETAIL$RUNNING,
  CANCELLED: I18nKey.AUTOMATIONS$DETAIL$CANCELLED,
  SKIPPED: I18nKey.AUTOMATIONS$DETAIL$SKIPPED,
  blocked: I18nKey.AUTOMATIONS$DETAIL$BLOCKED,
  partial_success: I18nKey.AUTOMATIONS$DETAIL$PARTIAL,
  unknown: I18nKey.AUTOMATIONS$DETAIL$NEEDS_REVIEW,
};

export const getRunStatusLabelKey = (status: RunBadgeStatus): I18nKey =>
  // A newer backend may have further ones.
  STATUS_LABEL_KEYS[status] ?? I18nKey.FEATURED_AUTOMATIONS$STATUS_UNKNOWN;

/** How an automation is doing, by its latest run. */
export type AutomationRunHealth =
  "success" | "failed" | "warning" | "in_progress" | "none" | "unknown";

/** The runs of an automation as far as they are known. */
export type AutomationRunState = {
  latestRun: AutomationRun | null;
  /** The newest first. */
  recentRuns: AutomationRun[];
  total?: number;
  isLoading: boolean;
  isError: boolean;
};

/**
 * CANCELLED and SKIPPED have no entry and end as "unknown" through the fallback in
 * getAutomationRunHealth. The agent's own "unknown" is another case and gives "warning".
 */
const BADGE_HEALTH: Partial<Record<RunBadgeStatus, AutomationRunHealth>> = {
  COMPLETED: "success",
  success: "success",
  FAILED: "failed",
  failed: "failed",
  blocked: "warning",
  partial_success: "warning",
  unknown: "warning",
  PENDING: "in_progress",
  RUNNING: "in_progress",
};

export function getAutomationRunHealth({
  latestRun,
  isLoading,
  isError,
}: Pick<AutomationRunState, "latestRun" | "isLoading" | "isError">): AutomationRunHealth {
  if (isLoading || isError) return "unknown";
  // This has to follow the check above: a missing run means "none" only once loading has ended
  // without an error.
  if (!latestRun) return "none";
  return BADGE_HEALTH[getRunOutcome(latestRun).badgeStatus] ?? "unknown";
}

const HEALTH_LABEL_KEYS: Record<AutomationRunHealth, I18nKey> = {
  success: I18nKey.FEATURED_AUTOMATIONS$LAST_RUN_SUCCEEDED,
  failed: I18nKey.FEATURED_AUTOMATIONS$LAST_RUN_FAILED,
  warning: I18nKey.AUTOMATIONS$DETAIL$NEEDS_REVIEW,
  in_progress: I18nKey.FEATURED_AUTOMATIONS$RUN_IN_PROGRESS,
  none: I18nKey.AUTOMATIONS$DETAIL$NO_RUNS,
  unknown: I18nKey.FEATURED_AUTOMATIONS$STATUS_UNKNOWN,
};

export function getRunStateStatusLabelKey(state: AutomationRunState): I18nKey {
  if (state.isError) return I18nKey.FEATURED_AUTOMATIONS$STATUS_UNAVAILABLE;
  // Without a run the health can only be "none" or, while loading, "unknown".
  return state.latestRun
    ? getRunStatusLabelKey(getRunOutcome(state.latestRun).badgeStatus)
    : HEALTH_LABEL_KEYS[getAutomationRunHealth(state)];
}

/** Where a run that has ended well was last tells nobody anything. */
export const shouldShowRunPhase = (status: AutomationRunStatus): boolean =>
  status === "FAILED" || status === "PENDING" || status === "RUNNING";
