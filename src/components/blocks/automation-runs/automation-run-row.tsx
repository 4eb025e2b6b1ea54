/*
 * Shows one run as a list item, with its start time, summary, cost, phase and outcome badge.
 * getRunOutcome turns the run into the badge and summary, while the ids on the run decide which
 * ways onward are offered: a conversation id makes a link, a command id a button that opens the
 * logs. The link's after layer stretches over the row, and the logs button is positioned later in
 * the row so that it gets its own clicks. The local state is whether the logs are open and a
 * fallback time.
 */
import { MessageSquare } from "lucide-react";
import { lazy, Suspense, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { RunPhaseLabel } from "#/components/blocks/automations/run-phase-label.tsx";
import { RunStatusBadge } from "#/components/blocks/automations/run-status-badge.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgTerminal } from "#/icons/terminal.tsx";
import type { Automation, AutomationRun } from "#/types/automation.ts";
import { shouldShowRunPhase } from "#/utils/automations/run-labels.ts";
import { getRunOutcome, isRunActive } from "#/utils/automations/run-outcome.ts";
import { isMotionReduced } from "#/utils/browser/is-motion-reduced.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { isInvalidTimestamp } from "#/utils/data/format-relative-time.ts";

/**
 * lazy needs a module with a default export, so the named one is wrapped. The import starts when
 * the modal is first rendered, which is after the logs button has been pressed.
 */
const RunLogsModal = lazy(async () => ({
  default: (await import("./run-logs-modal.tsx")).RunLogsModal,
}));

/**
 * Number.isFinite turns away null, undefined, NaN and Infinity, for which no cost is shown. A cost
 * of 0.01234 gives "$0.0123", and 0 gives "$0.0000", a text that isn't empty, so a free run still
 * shows its cost.
 */
const formatCost = (cost: number | null | undefined): string | null =>
  Number.isFinite(cost) ? `$${cost?.toFixed(4)}` : null;

type AutomationRunRowProps = {
  automation: Automation;
  run: AutomationRun;
  isHighlighted: boolean;
};

/** One run: when, how it went, and the ways to what it has done. */
export function AutomationRunRow({ automation, run, isHighlighted }: AutomationRunRowProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [areLogsOpen, setAreLogsOpen] = useState(false);
  // Kept in state so that a run without a usable start has the same time at each render; a new
  // Date in the body would move on with the clock.
  const [firstSeen] = useState(() => new Date());
  const rowRef = useRef<HTMLLIElement>(null);
  // Runs after mounting and when the highlight changes, so a row that becomes the highlighted one
  // later is brought to the middle too. Losing the highlight scrolls nothing.
  useEffect(() => {
    if (!isHighlighted) return;
    const behavior = isMotionReduced() ? "auto" : "smooth";
    rowRef.current?.scrollIntoView({ block: "center", behavior });
  }, [isHighlighted]);

  const { conversation_id, bash_command_id, started_at, cost, current_phase } = run;
  const { badgeStatus, summary } = getRunOutcome(run);
  // toISOString below throws a RangeError on an invalid date, which would break the whole row, so
  // a start that can't be read gives way to firstSeen.
  const start = isInvalidTimestamp(started_at) ? firstSeen : new Date(started_at ?? "");
  const time = start.toLocaleTimeString(i18n.language, { hour: "numeric", minute: "2-digit" });
  // The long form goes into the tooltip and to the labels of the link and the logs button, where a
  // bare "9:05" would fit runs of many days.
  const timestamp = start.toLocaleString(i18n.language, {
    weekday: "long",
    year: "numeric",
    month: "long",
    day: "numeric",
    hour: "numeric",
    minute: "2-digit",
  });
  const timeElement = (
    <time dateTime={start.toISOString()} title={timestamp} className="tabular-nums">
      {time}
    </time>
  );
  const costText = formatCost(cost);
  return (
    <li
      ref={rowRef}
      data-testid="automation-run"
      className={cn(
        "border-border-subtle relative flex items-center gap-x-4 gap-y-1 border-b px-3 py-2 last:border-b-0 max-lg:flex-wrap",
        conversation_id && "hover:bg-interactive-hover",
        isHighlighted && "bg-info-soft",
      )}
    >
      <div className="flex min-w-0 flex-1 basis-48 flex-col gap-0.5 text-sm max-lg:basis-full">
        <span className="text-contrast flex items-center gap-2">
          {conversation_id ? (
            <NavigationLink
              to={`/conversations/${encodePathSegment(conversation_id)}`}
              aria-label={t(I18nKey.AUTOMATIONS$DETAIL$VIEW_CONVERSATION_FOR_RUN, { timestamp })}
              // All of the row is the link, but for its buttons.
              className="after:absolute after:inset-0"
            >
              {timeElement}
            </NavigationLink>
          ) : (
            timeElement
          )}
          {!conversation_id && !bash_command_id && !isRunActive(run) && (
            <span className="text-muted text-xs">
              {t(I18nKey.AUTOMATIONS$DETAIL$NO_CONVERSATION)}
            </span>
          )}
        </span>
        {summary && (
          <bdi
            title={summary}
            className="text-muted line-clamp-3 max-w-full self-start text-xs wrap-anywhere"
          >
            {summary}
          </bdi>
        )}
      </div>
      <div className="flex min-w-0 items-center gap-3">
        {costText && (
          <span
            title={t(I18nKey.AUTOMATIONS$DETAIL$RUN_COST)}
            className="text-muted text-xs tabular-nums"
          >
            {costText}
          </span>
        )}
        {conversation_id && (
          <MessageSquare
            role="img"
            aria-label={t(I18nKey.AUTOMATIONS$DETAIL$CONVERSATION_STARTED)}
            className="text-muted size-4 shrink-0"
          />
        )}
        {bash_command_id && (
          <StyledTooltip content={t(I18nKey.AUTOMATIONS$DETAIL$LOGS_VIEW_SHORT)} placement="top">
            <button
              type="button"
              aria-haspopup="dialog"
              aria-label={t(I18nKey.AUTOMATIONS$DETAIL$LOGS_VIEW, { timestamp })}
              onClick={() => setAreLogsOpen(true)}
              className={cn(formControlMutedIconButtonClassName, "relative size-8 rounded-md")}
            >
              <SvgTerminal className="size-4" aria-hidden />
            </button>
          </StyledTooltip>
        )}
        {shouldShowRunPhase(run.status) && <RunPhaseLabel currentPhase={current_phase} wide />}
        <RunStatusBadge status={badgeStatus} />
      </div>
      {areLogsOpen && (
        <Suspense>
          <RunLogsModal automation={automation} run={run} onClose={() => setAreLogsOpen(false)} />
        </Suspense>
      )}
    </li>
  );
}
