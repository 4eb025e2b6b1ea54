/*
 * Builds the content of a small tooltip as label and value rows: the automation's name, its
 * trigger and status, then the reason it is disabled and the phase, time and outcome of its latest
 * run. Everything is worked out from the two props while rendering, with no state of its own.
 * Name, trigger and status are there for every automation, while the other rows drop out when
 * their value is empty.
 */
import { Zap } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgClock } from "#/icons/clock.tsx";
import type { Automation } from "#/types/automation.ts";
import { getAutomationDisabledReason } from "#/utils/automations/automation-state.ts";
import { describeSchedule } from "#/utils/automations/describe-schedule.ts";
import { describeTrigger } from "#/utils/automations/describe-trigger.ts";
import {
  type AutomationRunState,
  getAutomationRunHealth,
  getRunStateStatusLabelKey,
  shouldShowRunPhase,
} from "#/utils/automations/run-labels.ts";
import { getRunOutcome, getRunTimestamp } from "#/utils/automations/run-outcome.ts";
import { formatRelativeTime } from "#/utils/data/format-relative-time.ts";
import { AutomationHealthDot } from "./automation-health-dot.tsx";

/**
 * Built from spans alone, so it stays valid markup inside inline elements. The value column needs
 * min-w-0 to become narrower than its content, and longer text is cut after three lines.
 */
function Row({
  label,
  children,
  testId,
}: {
  label: I18nKey;
  children: ReactNode;
  testId?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <span data-testid={testId} className="grid grid-cols-[5rem_1fr] gap-2">
      <span className="opacity-70">{t(label)}</span>
      <span className="line-clamp-3 min-w-0">{children}</span>
    </span>
  );
}

/** One automation and its latest run, for whoever points at its name. */
export function HomeAutomationRunTooltip({
  automation,
  state,
}: {
  automation: Automation;
  state: AutomationRunState;
}) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { latestRun } = state;
  const disabledReason = getAutomationDisabledReason(automation, t);
  // The status is asked first, so a phase still stored on a run whose status doesn't call for one
  // stays hidden. A phase of blanks alone trims to an empty string, which is falsy and gives no
  // row either.
  const phase =
    latestRun && shouldShowRunPhase(latestRun.status) ? latestRun.current_phase?.trim() : null;
  // Without a latest run this and the summary are falsy, so neither gets a row.
  const time = latestRun && getRunTimestamp(latestRun);
  const summary = latestRun && getRunOutcome(latestRun).summary;
  // Any type but "event" gets the clock. The words beside it come from describeSchedule, and from
  // describeTrigger where that gives null or undefined.
  const TriggerIcon = automation.trigger.type === "event" ? Zap : SvgClock;
  return (
    <span className="flex w-72 max-w-full flex-col gap-1">
      <span className="font-medium">{automation.name}</span>
      <Row label={I18nKey.AUTOMATIONS$DETAIL$TRIGGER}>
        <TriggerIcon className="me-1 inline size-3" aria-hidden />
        <span className="break-all">
          {describeSchedule(automation.trigger, t, i18n.language) ?? describeTrigger(automation)}
        </span>
      </Row>
      <Row label={I18nKey.COMMON$STATUS}>
        <span className="flex items-center gap-1.5">
          <AutomationHealthDot health={getAutomationRunHealth(state)} />
          {t(getRunStateStatusLabelKey(state))}
        </span>
      </Row>
      {disabledReason && (
        <Row
          label={I18nKey.AUTOMATIONS$DETAIL$DISABLED_REASON_HEADING}
          testId="automation-tooltip-disabled-reason"
        >
          {disabledReason}
        </Row>
      )}
      {phase && (
        <Row label={I18nKey.AUTOMATIONS$DETAIL$PHASE} testId="run-phase-row">
          {phase}
        </Row>
      )}
      {time && (
        <Row label={I18nKey.AUTOMATIONS$DETAIL$LAST_RUN}>
          {formatRelativeTime(time, i18n.language, t)}
        </Row>
      )}
      {summary && <Row label={I18nKey.AUTOMATIONS$DETAIL$TASK_LABEL}>{summary}</Row>}
    </span>
  );
}
