/*
 * Sums up an automation's latest run in one line, or says why it can't. The note first settles
 * which case applies: loading, failed, no run, or a run to show. Only the last goes on to
 * LatestRun, which places status, phase, summary, the caller's extras and the time in that order.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { RelativeTime } from "#/components/blocks/automations/relative-time.tsx";
import { RunPhaseLabel } from "#/components/blocks/automations/run-phase-label.tsx";
import { RunStatusBadge } from "#/components/blocks/automations/run-status-badge.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationRun } from "#/types/automation.ts";
import { type AutomationRunState, shouldShowRunPhase } from "#/utils/automations/run-labels.ts";
import { getRunOutcome, getRunTimestamp } from "#/utils/automations/run-outcome.ts";
import { isSummaryShortened, shortenToFirstSentence } from "#/utils/automations/shorten-summary.ts";

function RunSummary({ summary }: { summary: string }) {
  // Shortened twice: to the first sentence, and then by CSS to two lines.
  const text = (
    <span dir="auto" className="text-muted line-clamp-2 min-w-0 wrap-anywhere">
      {shortenToFirstSentence(summary)}
    </span>
  );
  // The full text is offered in a tooltip only when isSummaryShortened says so. It judges by the
  // text alone and knows nothing of the line clamp.
  return isSummaryShortened(summary) ? (
    <StyledTooltip content={summary} placement="top" tooltipClassName="max-w-80 wrap-anywhere">
      {text}
    </StyledTooltip>
  ) : (
    text
  );
}

type LatestRunProps = { run: AutomationRun; showsStatus: boolean; children: ReactNode };

function LatestRun({ run, showsStatus, children }: LatestRunProps) {
  const { badgeStatus, summary } = getRunOutcome(run);
  const time = getRunTimestamp(run);
  // The status label is dropped only if the caller doesn't want it and a summary can speak
  // instead. With showsStatus false and no summary it is still written out, so the line is never a
  // bare icon. The time's auto margin pushes it to the far end.
  return (
    <>
      <span className="flex h-5 shrink-0 items-center">
        <RunStatusBadge status={badgeStatus} iconOnly showLabel={showsStatus || !summary} />
      </span>
      {shouldShowRunPhase(run.status) && <RunPhaseLabel currentPhase={run.current_phase} />}
      {summary && <RunSummary summary={summary} />}
      {children}
      {time && <RelativeTime time={time} className="text-muted ms-auto shrink-0" />}
    </>
  );
}

/** How the latest run went, in a line. */
export function AutomationRunNote({
  state,
  showsStatus = true,
  children,
}: {
  state: AutomationRunState;
  /** Whether the status is spelled out also beside a summary. */
  showsStatus?: boolean;
  /** What else there is to say of that run. */
  children?: ReactNode;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { latestRun, isLoading, isError } = state;
  // Loading goes before everything else, even a run that is already known.
  if (isLoading) {
    return (
      <div
        aria-hidden
        className="bg-surface-raised h-5 w-40 animate-pulse rounded-md motion-reduce:animate-none"
      />
    );
  }
  // A failure hides latestRun too, so that an old result doesn't pass for the current one.
  // Children belong to the run and are left out with it. The minimum height equals that of the
  // placeholder, which keeps the row from jumping.
  return (
    <div
      data-testid="automation-run-note"
      className="relative flex min-h-5 min-w-0 items-start gap-2 text-xs/5"
    >
      {latestRun && !isError ? (
        <LatestRun run={latestRun} showsStatus={showsStatus}>
          {children}
        </LatestRun>
      ) : (
        <span className="text-muted">
          {t(
            isError
              ? I18nKey.FEATURED_AUTOMATIONS$STATUS_UNAVAILABLE
              : I18nKey.AUTOMATIONS$DETAIL$NO_RUNS,
          )}
        </span>
      )}
    </div>
  );
}
