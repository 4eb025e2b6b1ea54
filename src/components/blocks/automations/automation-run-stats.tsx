/*
 * Shows run count, recent success and average duration as a description list. The component
 * computes nothing: the captions come from the caller and the values from the formatters in
 * run-summary.
 */
import { useTranslation } from "react-i18next";
import type { AutomationInsightCaptions } from "#/manifests/automation-interface-manifest.ts";
import {
  type AutomationRunSummaryState,
  formatAverageDuration,
  formatRunCount,
  formatSuccessRate,
} from "#/utils/automations/run-summary.ts";

export function RunStat({ label, value }: { label: string; value: string }) {
  // A div with dt and dd is valid only directly inside a dl, so whoever uses this elsewhere has to
  // supply one.
  return (
    <div className="flex min-w-0 flex-col gap-0.5">
      <dt className="text-muted truncate text-xs">{label}</dt>
      <dd className="text-contrast truncate text-sm tabular-nums">{value}</dd>
    </div>
  );
}

type AutomationRunStatsProps = {
  /**
   * May be undefined; it is passed on as it is, and the formatters choose the text for that case.
   */
  state: AutomationRunSummaryState | undefined;
  captions: AutomationInsightCaptions["stats"];
};

/** The runs of one automation in three figures. */
export function AutomationRunStats({ state, captions }: AutomationRunStatsProps) {
  // Needed for the language of the count alone, hence no namespace.
  const { i18n } = useTranslation();
  return (
    <dl className="flex flex-wrap justify-between gap-x-4 gap-y-2">
      <RunStat label={captions.runs} value={formatRunCount(state, i18n.language)} />
      <RunStat label={captions.recentSuccess} value={formatSuccessRate(state)} />
      <RunStat label={captions.averageDuration} value={formatAverageDuration(state)} />
    </dl>
  );
}
