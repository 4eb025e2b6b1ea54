import { Clock, Zap } from "lucide-react";
import { Fragment, memo, type ReactNode } from "react";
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
import { useAutomationRunSummary } from "#/hooks/automations/use-automation-run-states.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationImpactLabel } from "#/manifests/automation-impact.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import { describeSchedule } from "#/utils/automations/describe-schedule.ts";
import {
  formatIntegrationName,
  getEventTriggerKeys,
  getEventTriggerSource,
} from "#/utils/automations/describe-trigger.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";
import {
  getAutomationRunHealth,
  getRunStateStatusLabelKey,
} from "#/utils/automations/run-labels.ts";
import { getRunOutcome, getRunTimestamp } from "#/utils/automations/run-outcome.ts";
import { toAutomationRunState } from "#/utils/automations/run-summary.ts";
import type { AutomationItemProps } from "./automation-card.tsx";
import { AutomationControls } from "./automation-controls.tsx";

/** An automation in the list, in two lines. */
export const AutomationListRow = memo(function AutomationListRow({
  automation,
  insights,
  handlers,
}: AutomationItemProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const factoryId = useFactoryContext();
  const state = useAutomationRunSummary(automation, { enabled: insights !== null });
  const { id, name, trigger, factory_id, tags = [], last_triggered_at } = automation;
  const address = withFactoryParam(automationDetailPath(id), factoryId);
  const runs = toAutomationRunState(state);
  const { latestRun } = runs;
  const status = t(getRunStateStatusLabelKey(runs));
  const source = getEventTriggerSource(automation);
  const lastRun = (latestRun && getRunTimestamp(latestRun)) ?? last_triggered_at;
  const impact = getAutomationImpactLabel(automation, state?.summary?.completedTotal);
  const TriggerIcon = trigger.type === "event" ? Zap : Clock;

  const when = getEventTriggerKeys(automation) ?? describeSchedule(trigger, t, i18n.language);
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

  return (
    <div
      data-testid="automation-list-row"
      className="hover:bg-interactive-hover has-focus-visible:bg-interactive-hover relative flex min-w-0 items-center gap-3 rounded-lg px-3 py-2.5 text-sm"
    >
      <StyledTooltip
        content={<HomeAutomationRunTooltip automation={automation} state={runs} />}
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
            <AutomationHealthDot health={getAutomationRunHealth(runs)} />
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
      {insights && (
        <div className="relative @max-[560px]:hidden">
          <AutomationRunActivityTrack automationId={id} runs={runs.recentRuns} />
        </div>
      )}
      <AutomationControls
        automation={automation}
        address={address}
        latestRun={latestRun}
        handlers={handlers}
      />
    </div>
  );
});
