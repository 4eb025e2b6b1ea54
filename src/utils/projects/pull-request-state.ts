/*
 * Reduces a pull request's state, checks and draft flag to one display state, and gives the order
 * and the labels for these states.
 */
import type { PullRequestStatus } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";

export type PullRequestDisplayState =
  "ready" | "failing" | "checking" | "draft" | "unknown" | "merged" | "closed";

/** What wants the user's eyes comes first. */
export const PULL_REQUEST_STATE_ORDER: readonly PullRequestDisplayState[] = [
  "ready",
  "failing",
  "checking",
  "draft",
  "unknown",
  "merged",
  "closed",
];

/**
 * The compiler demands a label for each state, but wouldn't notice one that is absent from the
 * order above.
 */
export const PULL_REQUEST_STATE_LABELS: Record<PullRequestDisplayState, I18nKey> = {
  ready: I18nKey.PROJECTS$PR_READY_HINT,
  failing: I18nKey.PROJECTS$CHECKS_FAILING,
  checking: I18nKey.PROJECTS$CHECKS_PENDING,
  draft: I18nKey.PROJECTS$PR_DRAFT,
  unknown: I18nKey.PROJECTS$PRS_UNKNOWN,
  merged: I18nKey.PROJECTS$PRS_MERGED,
  closed: I18nKey.PROJECTS$PRS_CLOSED,
};

export function pullRequestDisplayState(
  status: PullRequestStatus | undefined,
): PullRequestDisplayState {
  if (!status) return "unknown";
  if (status.state !== "open") return status.state;
  // Asked before the draft flag: a draft with failed checks shows as failing, one with pending
  // checks as a draft.
  if (status.checks === "failure") return "failing";
  if (status.draft) return "draft";
  return status.checks === "pending" ? "checking" : "ready";
}
