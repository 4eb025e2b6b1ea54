import { memo } from "react";
import { useTranslation } from "react-i18next";
import { buildAutomationMetaPills } from "#/components/blocks/automations/automation-meta-pills.tsx";
import { AutomationRunActivityTrack } from "#/components/blocks/automations/automation-run-activity-track.tsx";
import { AutomationRunStats } from "#/components/blocks/automations/automation-run-stats.tsx";
import { SkillCardPillRow } from "#/components/blocks/skills/skill-card-pill-row.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useFactoryContext } from "#/hooks/factories/use-factories.ts";
import { useAutomationRunSummary } from "#/hooks/automations/use-automation-run-states.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationImpactLabel } from "#/manifests/automation-impact.ts";
import type { AutomationInsightCaptions } from "#/manifests/automation-interface-manifest.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import type { Automation } from "#/types/automation.ts";
import { describeSchedule } from "#/utils/automations/describe-schedule.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { toAutomationRunState } from "#/utils/automations/run-summary.ts";
import { extensionModuleCardSurfaceClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { AutomationControls, type AutomationHandlers } from "./automation-controls.tsx";
import { AutomationRunNote } from "#/components/blocks/automations/automation-run-note.tsx";

export type AutomationItemProps = {
  automation: Automation;
  /** Null where the publisher shows nothing of the runs. */
  insights: AutomationInsightCaptions | null;
  handlers: AutomationHandlers;
};

/** An automation in the grid. All of the card leads to its page. */
export const AutomationCard = memo(function AutomationCard({
  automation,
  insights,
  handlers,
}: AutomationItemProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const factoryId = useFactoryContext();
  const state = useAutomationRunSummary(automation, { enabled: insights !== null });
  const { id, name, prompt, trigger, factory_id } = automation;
  const address = withFactoryParam(automationDetailPath(id), factoryId);
  const runs = toAutomationRunState(state);
  const schedule = describeSchedule(trigger, t, i18n.language) ?? trigger.type;
  const impact = getAutomationImpactLabel(automation, state?.summary?.completedTotal);
  return (
    <article
      data-testid="automation-card"
      aria-label={name}
      className={cn(
        extensionModuleCardSurfaceClassName,
        "hover:border-border has-[h3_a:focus-visible]:border-focus relative flex h-full min-w-0 flex-col gap-3 border border-transparent p-4 text-sm",
      )}
    >
      <div className="flex min-w-0 items-center gap-2">
        <h3 className="text-contrast flex min-w-0 flex-1 font-medium">
          <NavigationLink
            to={address}
            title={name}
            dir="auto"
            className="aligned-with-parent truncate outline-none after:absolute after:inset-0 after:rounded-xl"
          >
            {name}
          </NavigationLink>
        </h3>
        <AutomationControls
          automation={automation}
          address={address}
          latestRun={runs.latestRun}
          handlers={handlers}
        />
      </div>
      {prompt && (
        <p dir="auto" className="text-muted line-clamp-2 wrap-anywhere">
          {prompt}
        </p>
      )}
      <div className="mt-auto flex min-w-0 items-center gap-3">
        <div className="relative min-w-0 flex-1">
          <SkillCardPillRow
            testId="automation-pills"
            pills={buildAutomationMetaPills(automation, schedule, {
              showFactory: factory_id !== factoryId,
            })}
          />
        </div>
        <AutomationRunActivityTrack automationId={id} runs={runs.recentRuns} />
      </div>
      {insights && <AutomationRunNote state={runs} />}
      {impact && <p className="text-muted text-xs">{impact}</p>}
      {insights && <AutomationRunStats state={state} captions={insights.stats} />}
    </article>
  );
});
