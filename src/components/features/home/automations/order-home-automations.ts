/*
 * Orders automations by their latest run, turned into a number that sorts from high to low.
 */
import type { Automation } from "#/types/automation.ts";
import type { AutomationRunState } from "#/utils/automations/run-labels.ts";
import { getRunTimestamp, isRunActive } from "#/utils/automations/run-outcome.ts";

function getSortKey({ latestRun }: AutomationRunState): number {
  // Above any time in milliseconds, so active runs lead. Two of them differ by 0 and keep their
  // given order, as the sort is stable.
  if (isRunActive(latestRun)) return Number.MAX_SAFE_INTEGER;
  const time = latestRun && getRunTimestamp(latestRun);
  // Without a run or a time the key is 0, which puts the automation last.
  return time ? Date.parse(time) : 0;
}

/** Those at work first, then those that were last. */
export const orderHomeAutomations = (
  automations: readonly Automation[],
  getState: (id: string) => AutomationRunState,
): Automation[] =>
  automations.toSorted(
    (one, other) => getSortKey(getState(other.id)) - getSortKey(getState(one.id)),
  );
