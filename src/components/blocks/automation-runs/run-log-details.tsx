/*
 * Lists a run's details in three rows that are kept apart: the state of the run, the outcome of
 * its task and the faults of the system. The raw status stands in the first row, while the badge
 * derived by getRunOutcome stands with the task. The other texts come from getFinishOutcomeSummary
 * and formatStatusDetail; the component picks which to show and what to say when there are none.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { RunStatusBadge } from "#/components/blocks/automations/run-status-badge.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationRun } from "#/types/automation.ts";
import { getFinishOutcomeSummary, getRunOutcome } from "#/utils/automations/run-outcome.ts";
import { formatStatusDetail } from "./format-status-detail.ts";

/**
 * min-w-0 lets the value column shrink below the width of its content, so long text wraps or
 * scrolls instead of widening the dialog.
 */
function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="grid grid-cols-[5rem_1fr] gap-3">
      <dt className="text-muted">{label}</dt>
      <dd className="text-contrast flex min-w-0 flex-col items-start gap-1.5 wrap-anywhere">
        {children}
      </dd>
    </div>
  );
}

/** What is known of a run beside its output: its own state, the agent's word, the system's faults. */
export function RunLogDetails({ run }: { run: AutomationRun }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { badgeStatus, taskOutcome, customTaskMetadataText } = getRunOutcome(run);
  // Null or undefined here leads to a fixed text, which depends on whether there is custom
  // metadata; that metadata is then printed below it.
  const summary = getFinishOutcomeSummary(run);
  // A detail of blanks becomes an empty string, which counts as no error, so the text for no
  // system issues can still appear.
  const error = run.error_detail?.trim();
  const statusDetail = formatStatusDetail(run.status_detail);
  return (
    <dl className="flex flex-col gap-3 text-sm">
      <Row label={t(I18nKey.AUTOMATIONS$DETAIL$RUN_LABEL)}>
        <code className="bg-surface-raised rounded-full px-2 py-0.5 font-mono text-xs">
          {run.status}
        </code>
      </Row>
      <Row label={t(I18nKey.AUTOMATIONS$DETAIL$TASK_LABEL)}>
        {(run.status === "COMPLETED" || taskOutcome) && (
          <RunStatusBadge status={badgeStatus} compact />
        )}
        <bdi>
          {summary ??
            t(
              customTaskMetadataText
                ? I18nKey.AUTOMATIONS$DETAIL$CUSTOM_TASK_METADATA
                : I18nKey.AUTOMATIONS$DETAIL$NO_TASK_OUTCOME,
            )}
        </bdi>
        {customTaskMetadataText && (
          <>
            <span className="text-muted text-xs">
              {t(I18nKey.AUTOMATIONS$DETAIL$TASK_METADATA)}
            </span>
            <pre
              tabIndex={0}
              dir="ltr"
              className="bg-surface-deep max-h-40 w-full overflow-auto rounded-md p-2 font-mono text-xs whitespace-pre-wrap"
            >
              {customTaskMetadataText}
            </pre>
          </>
        )}
      </Row>
      <Row label={t(I18nKey.AUTOMATIONS$DETAIL$SYSTEM_LABEL)}>
        {error && (
          <p>
            {t(I18nKey.COMMON$ERROR)}: <bdi>{error}</bdi>
          </p>
        )}
        {statusDetail && (
          <p>
            {t(I18nKey.AUTOMATIONS$DETAIL$STATUS_DETAIL)}: <bdi>{statusDetail}</bdi>
          </p>
        )}
        {!error && !statusDetail && t(I18nKey.AUTOMATIONS$DETAIL$NO_SYSTEM_ISSUES)}
      </Row>
    </dl>
  );
}
