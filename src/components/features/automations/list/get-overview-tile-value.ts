import { formatNumber } from "#/i18n/format-number.ts";
import type { OverviewMetric } from "#/manifests/automation-interface-manifest.ts";
import type { Automation } from "#/types/automation.ts";
import { formatDurationMs } from "#/utils/automations/run-summary.ts";
import { getAutomationStatus, type RunSummaryStates } from "./automation-filters.ts";

export type OverviewTileValue = {
  display: string;
  /** There is nothing to count, for which a tile may have other words. */
  isZero: boolean;
  /** For the tile's text. Null while nothing is known: the text would say too much. */
  placeholderValues: Record<string, string> | null;
};

const toText = (display: string): OverviewTileValue => ({
  display,
  isZero: false,
  placeholderValues: {},
});

const UNKNOWN: OverviewTileValue = { ...toText("—"), placeholderValues: null };

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

export function getOverviewTileValue(
  metric: OverviewMetric,
  /** Null while they are being read. */
  automations: readonly Automation[] | null,
  states: RunSummaryStates,
  /** There are more automations than these. */
  hasMore = false,
): OverviewTileValue {
  if (!automations) return UNKNOWN;
  const toCount = (count: number, placeholderValues = {}): OverviewTileValue =>
    // None among those that were asked says nothing about the others.
    hasMore && count === 0
      ? UNKNOWN
      : {
          display: formatNumber(count) + (hasMore ? "+" : ""),
          isZero: count === 0,
          placeholderValues,
        };
  if (metric === "automations") {
    const active = automations.filter(({ enabled }) => enabled).length;
    return toCount(automations.length, { active: toCount(active).display });
  }
  const summaries = automations.flatMap(({ id }) => states.get(id)?.summary ?? []);
  if (summaries.length === 0 && automations.length > 0) return UNKNOWN;
  if (metric === "needs-attention") {
    const isFailing = (automation: Automation) =>
      getAutomationStatus(automation, states.get(automation.id)) === "failing";
    return toCount(automations.filter(isFailing).length);
  }
  if (metric === "total-runs") return toCount(sum(summaries.map(({ total }) => total)));
  // Each automation weighs the same, however often it runs.
  const durations = summaries.flatMap(({ averageDurationMs }) => averageDurationMs ?? []);
  return toText(formatDurationMs(durations.length > 0 ? sum(durations) / durations.length : null));
}
