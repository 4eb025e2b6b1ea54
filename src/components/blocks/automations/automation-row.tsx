/*
 * Draws an automation as a list row that leads to its page wherever it is clicked, apart from the
 * run bars and the controls at its end. The first line has the health dot, the name and the tags,
 * the second a few facts about trigger and latest run. The automation supplies what is configured,
 * and state supplies what has happened; the tooltip gets both.
 */
import { Zap } from "lucide-react";
import { Fragment, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { AutomationFactoryPill } from "#/components/blocks/automations/automation-factory-pill.tsx";
import { AutomationHealthDot } from "#/components/blocks/automations/automation-health-dot.tsx";
import { AutomationRunActivityTrack } from "#/components/blocks/automations/automation-run-activity-track.tsx";
import { AutomationTag } from "#/components/blocks/automations/automation-tag.tsx";
import { HomeAutomationRunTooltip } from "#/components/blocks/automations/home-automation-run-tooltip.tsx";
import { RelativeTime } from "#/components/blocks/automations/relative-time.tsx";
import { RunStatusBadge } from "#/components/blocks/automations/run-status-badge.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useFactoryContext } from "#/hooks/factories/use-factories.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgClock } from "#/icons/clock.tsx";
import type { Automation } from "#/types/automation.ts";
import { describeSchedule } from "#/utils/automations/describe-schedule.ts";
import {
  formatIntegrationName,
  getEventTriggerKeys,
  getEventTriggerSource,
} from "#/utils/automations/describe-trigger.ts";
import {
  type AutomationRunState,
  getAutomationRunHealth,
  getRunStateStatusLabelKey,
} from "#/utils/automations/run-labels.ts";
import { getRunOutcome, getRunTimestamp } from "#/utils/automations/run-outcome.ts";

type AutomationRowProps = {
  automation: Automation;
  /** Of its own page. */
  address: string;
  state: AutomationRunState;
  testId: string;
  /** What it has achieved so far. */
  impact?: string | null;
  /**
   * Even when true, the bars are hidden while the surrounding container is narrower than 560px.
   */
  showsRuns?: boolean;
  /** What can be done with it. */
  children: ReactNode;
};

/** An automation in two lines. */
export function AutomationRow({
  automation,
  address,
  state,
  testId,
  impact,
  showsRuns = true,
  children,
}: AutomationRowProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The factory whose page this row is on, if any. Its pill is left out below, since it would
  // repeat the same name in every row.
  const factoryId = useFactoryContext();
  const { id, name, trigger, factory_id, tags = [], last_triggered_at } = automation;
  const { latestRun } = state;
  // Goes into the link's accessible name, because the dot that shows the health is hidden from
  // screen readers.
  const status = t(getRunStateStatusLabelKey(state));
  const source = getEventTriggerSource(automation);
  // The latest run's own time comes first. The automation's last_triggered_at steps in when there
  // is no such run or it has no time yet.
  const lastRun = (latestRun && getRunTimestamp(latestRun)) ?? last_triggered_at;
  const TriggerIcon = trigger.type === "event" ? Zap : SvgClock;

  // Event keys come first; only null or undefined falls through to the description of the
  // schedule.
  const when = getEventTriggerKeys(automation) ?? describeSchedule(trigger, t, i18n.language);
  // Missing facts must be removed here, before the separators are placed by index. With only a
  // last run and an impact, two entries remain and a single dot stands between them; with none,
  // the whole second line disappears.
  const facts: ReactNode[] = [
    (when || source) && (
      <span className="flex min-w-0 items-center gap-1.5">
        {when && <bdi className="truncate">{when}</bdi>}
        {source && <span className="shrink-0">{formatIntegrationName(source)}</span>}
      </span>
    ),
    lastRun && <RelativeTime time={lastRun} className="shrink-0" />,
    latestRun && <RunStatusBadge status={getRunOutcome(latestRun).badgeStatus} compact />,
    impact && <bdi className="truncate">{impact}</bdi>,
  ].filter(Boolean);

  // The link's after element is stretched over this div, the nearest positioned ancestor, which
  // makes the whole row clickable. Making the link itself relative would shrink that area to the
  // text. The run bars and the controls are relative and come later, so they lie above it and
  // receive their own clicks.
  return (
    <div
      data-testid={testId}
      className="hover:bg-interactive-hover has-focus-visible:bg-interactive-hover relative flex min-w-0 items-center gap-3 rounded-lg px-3 py-2.5 text-sm"
    >
      <StyledTooltip
        content={<HomeAutomationRunTooltip automation={automation} state={state} />}
        placement="top-start"
        offset={14}
        // Whoever only passes over the list wants to see the rows.
        delay={400}
      >
        <NavigationLink
          to={address}
          aria-label={`${name} ${status}`}
          className="focus-visible:after:outline-focus flex min-w-0 flex-1 flex-col gap-1 outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2"
        >
          <span className="flex min-w-0 items-center gap-2">
            <AutomationHealthDot health={getAutomationRunHealth(state)} />
            <bdi className="text-contrast truncate font-medium">{name}</bdi>
            {factory_id && factory_id !== factoryId && (
              <AutomationFactoryPill factoryId={factory_id} />
            )}
            {tags.map((tag) => (
              <AutomationTag key={tag} tag={tag} />
            ))}
          </span>
          {facts.length > 0 && (
            <span className="text-muted flex min-w-0 items-center gap-2 text-xs">
              <TriggerIcon className="size-3 shrink-0" aria-hidden />
              {facts.map((fact, index) => (
                <Fragment key={index}>
                  {index > 0 && <span aria-hidden>·</span>}
                  {fact}
                </Fragment>
              ))}
            </span>
          )}
        </NavigationLink>
      </StyledTooltip>
      {showsRuns && (
        <div className="relative @max-[560px]:hidden">
          <AutomationRunActivityTrack automationId={id} runs={state.recentRuns} />
        </div>
      )}
      <div className="relative shrink-0">{children}</div>
    </div>
  );
}
