/*
 * Shows an automation's figures and its runs by day, with export buttons and a way to load more.
 * The shown runs come from one query whose limit grows in steps, either by the user's click or by
 * itself until a linked run turns up. They are then grouped into rows that are single runs or
 * folds, and opened folds are remembered here by run id, so they stay open when more runs arrive.
 */
import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationRunRow } from "#/components/blocks/automation-runs/automation-run-row.tsx";
import { AutomationRunActivityTrack } from "#/components/blocks/automations/automation-run-activity-track.tsx";
import { RunStat } from "#/components/blocks/automations/automation-run-stats.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useFollowTriggeredRuns } from "#/hooks/automations/automation-runs-query.ts";
import { useAutomationRunSummary } from "#/hooks/automations/use-automation-run-states.ts";
import { useAutomationRuns } from "#/hooks/automations/use-automation-runs.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationListPageSpec } from "#/manifests/automation-interface.ts";
import type { Automation } from "#/types/automation.ts";
import {
  formatAverageDuration,
  formatRunCount,
  formatSuccessRate,
} from "#/utils/automations/run-summary.ts";
import { formatRelativeTime, isInvalidTimestamp } from "#/utils/data/format-relative-time.ts";
import { groupRunsByDay } from "./group-runs-by-day.ts";
import { useExportActivityLog } from "./use-export-activity-log.ts";

/**
 * The first limit and the amount added by each further load.
 */
const RUNS_PAGE_STEP = 20;
/** How far a run is looked for to which a link leads. */
const HIGHLIGHT_AUTOLOAD_MAX = 100;

function RunsSummary({ automation }: { automation: Automation }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const summary = useAutomationRunSummary(automation);
  // Without a page spec there are no captions, so the first three figures are left out and only
  // the last run is shown.
  const captions = getAutomationListPageSpec(t)?.insights.stats;
  const { last_triggered_at: lastRun } = automation;
  // An absent or unreadable time of the last run is shown as "never", and the track gets an empty
  // list until the summary has recent runs.
  return (
    <div className="flex flex-wrap items-center justify-between gap-4">
      <dl className="grid grid-cols-2 gap-x-8 gap-y-3 sm:flex">
        {captions && (
          <>
            <RunStat label={captions.runs} value={formatRunCount(summary, i18n.language)} />
            <RunStat label={captions.recentSuccess} value={formatSuccessRate(summary)} />
            <RunStat label={captions.averageDuration} value={formatAverageDuration(summary)} />
          </>
        )}
        <RunStat
          label={t(I18nKey.AUTOMATIONS$DETAIL$LAST_RUN)}
          value={
            lastRun && !isInvalidTimestamp(lastRun)
              ? formatRelativeTime(lastRun, i18n.language, t)
              : t(I18nKey.AUTOMATIONS$DETAIL$TIME_NEVER)
          }
        />
      </dl>
      <AutomationRunActivityTrack
        automationId={automation.id}
        runs={summary?.summary?.recentRuns ?? []}
      />
    </div>
  );
}

/** The runs that are shown: as many as the user asked for, or as a link needs. */
function useShownRuns(automationId: string, highlightedRunId: string | null) {
  // Starts at 20 again for another automation, because the detail view above is remounted by its
  // key.
  const [limit, setLimit] = useState(RUNS_PAGE_STEP);
  // The limit covers the list from its start, so a higher one fetches a longer list and not the
  // next piece.
  const { data, isPending, isPlaceholderData } = useAutomationRuns(automationId, { limit });
  const runs = data?.runs ?? [];
  // With 20 runs read out of 45 there are more; before the first answer both sides are 0, so
  // neither the button nor the search starts.
  const hasMore = (data?.total ?? 0) > runs.length;
  // Holds while the linked run may still lie further back. Waiting out placeholder data matters:
  // without it the limit would jump to its maximum before the first larger list had been looked
  // through. An unknown id takes the limit through 20, 40, 60, 80 and 100 and then ends the
  // search.
  const isSearching =
    highlightedRunId !== null &&
    hasMore &&
    !isPlaceholderData &&
    limit < HIGHLIGHT_AUTOLOAD_MAX &&
    !runs.some(({ id }) => id === highlightedRunId);
  // Reckons from the limit of this render, so calling it twice within one render still adds a
  // single step.
  const loadMore = () => setLimit(limit + RUNS_PAGE_STEP);
  // Setting state while rendering makes React render again at once, without an effect. It ends
  // because the raised limit soon makes isSearching false, through pending data, the found run or
  // the maximum.
  if (isSearching) loadMore();
  return {
    runs,
    hasMore,
    isPending,
    /** Not so when they could not be read. */
    isEmpty: data?.runs.length === 0,
    isLoadingMore: isPlaceholderData,
    loadMore,
  };
}

type AutomationRunsPanelProps = {
  automation: Automation;
  /** The one to which a link has led. */
  highlightedRunId: string | null;
};

/** What the automation has done so far. */
export function AutomationRunsPanel({ automation, highlightedRunId }: AutomationRunsPanelProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  useFollowTriggeredRuns([automation]);
  // Also yields runs while a longer list is loading, so the list stays in place and only the
  // button below is disabled.
  const { runs, hasMore, isPending, isEmpty, isLoadingMore, loadMore } = useShownRuns(
    automation.id,
    highlightedRunId,
  );
  /** One of each fold that the user has opened. */
  const [unfoldedIds, setUnfoldedIds] = useState<readonly string[]>([]);
  // Turned on by the load button and not turned off again while the panel is mounted.
  const [showsAll, setShowsAll] = useState(false);
  // Both export buttons share this one mutation, so a running export disables the other format
  // too.
  const { mutate: exportAs, isPending: isExporting } = useExportActivityLog(automation);
  // The linked run is added to the opened folds, so that the grouping knows about it and does not
  // hide it from the user who followed the link.
  const neededIds = new Set([...unfoldedIds, highlightedRunId ?? ""]);
  // Recomputed on each render from the runs, so opening a fold needs no more than adding an id. A
  // fold is known by its first run, hence the rendering below relies on folds not being empty.
  const days = groupRunsByDay(runs, i18n.language, { neededIds, showsAll });
  // Pending shows grey rows, an answer without runs shows a sentence, and only a list with runs
  // enables the exports. The note on script runs appears for an automation without a prompt.
  return (
    <section data-testid="automation-runs" className="border-border min-w-0 rounded-xl border">
      <header className="border-border-subtle flex flex-wrap items-center gap-2 border-b px-4 py-3">
        <RefreshCw className="text-muted size-4 shrink-0" aria-hidden />
        <h2 className="text-contrast min-w-0 flex-1 truncate text-sm font-medium">
          {t(I18nKey.AUTOMATIONS$DETAIL$RUNS)}
        </h2>
        {(["json", "csv"] as const).map((format) => (
          <BrandButton
            key={format}
            type="button"
            variant="secondary"
            isDisabled={runs.length === 0 || isExporting}
            onClick={() => exportAs(format)}
          >
            {t(
              format === "json"
                ? I18nKey.AUTOMATIONS$DETAIL$EXPORT_JSON
                : I18nKey.AUTOMATIONS$DETAIL$EXPORT_CSV,
            )}
          </BrandButton>
        ))}
      </header>
      <div className="flex flex-col gap-4 p-4">
        <RunsSummary automation={automation} />
        {isPending && (
          <div aria-busy className="flex animate-pulse flex-col gap-2 motion-reduce:animate-none">
            {[0, 1, 2].map((row) => (
              <div key={row} className="bg-surface-raised h-10 rounded-md" />
            ))}
          </div>
        )}
        {isEmpty && (
          <p className="text-muted py-4 text-center text-sm">
            {t(I18nKey.AUTOMATIONS$DETAIL$NO_RUNS)}
          </p>
        )}
        {runs.length > 0 && !automation.prompt && (
          <p className="text-muted text-sm">{t(I18nKey.AUTOMATIONS$DETAIL$SCRIPT_RUNS_NOTE)}</p>
        )}
        {days.map(({ key, label, rows }) => (
          <section key={key} className="flex flex-col gap-2">
            <h3 className="text-muted text-xs font-medium">{label}</h3>
            <ul className="border-border-subtle overflow-hidden rounded-lg border">
              {rows.map((row) =>
                row.kind === "run" ? (
                  <AutomationRunRow
                    key={row.run.id}
                    automation={automation}
                    run={row.run}
                    isHighlighted={row.run.id === highlightedRunId}
                  />
                ) : (
                  <li
                    key={`fold-${row.runs[0].id}`}
                    className="border-border-subtle border-b last:border-b-0"
                  >
                    <button
                      type="button"
                      onClick={() => setUnfoldedIds([...unfoldedIds, row.runs[0].id])}
                      className="text-muted hover:text-contrast hover:bg-interactive-hover w-full cursor-pointer px-3 py-2 text-start text-sm"
                    >
                      {t(I18nKey.AUTOMATIONS$DETAIL$COLLAPSED_RUNS, { count: row.runs.length })}
                    </button>
                  </li>
                ),
              )}
            </ul>
          </section>
        ))}
        {hasMore && (
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={isLoadingMore}
            onClick={() => {
              // A click asks for the plain list, so folding is given up along with it. The
              // automatic search calls loadMore alone and leaves the folds as they are.
              setShowsAll(true);
              loadMore();
            }}
            className="self-center"
          >
            {t(I18nKey.AUTOMATIONS$DETAIL$LOAD_MORE_RUNS)}
          </BrandButton>
        )}
      </div>
    </section>
  );
}
