/*
 * Shows one automation as a row of the list view, with its controls inside. The run summary is
 * read here and turned into one state, from which the row takes its whole state and the controls
 * take the latest run. Both get the same address too, built with the factory from the context.
 */
import { memo } from "react";
import { AutomationRow } from "#/components/blocks/automations/automation-row.tsx";
import { useAutomationRunSummary } from "#/hooks/automations/use-automation-run-states.ts";
import { useFactoryContext } from "#/hooks/factories/use-factories.ts";
import { getAutomationImpactLabel } from "#/manifests/automation-impact.ts";
import { automationDetailPath } from "#/manifests/automation-routes.ts";
import { withFactoryParam } from "#/utils/automations/factory-paths.ts";
import { toAutomationRunState } from "#/utils/automations/run-summary.ts";
import type { AutomationItemProps } from "./automation-card.tsx";
import { AutomationControls } from "./automation-controls.tsx";

/**
 * The memo helps only while automation, insights and handlers keep their identity between renders.
 */
export const AutomationListRow = memo(function AutomationListRow({
  automation,
  insights,
  handlers,
}: AutomationItemProps) {
  const factoryId = useFactoryContext();
  // Null insights switch off both this request and, through showsRuns, the display of runs, so the
  // two have to change together.
  const summary = useAutomationRunSummary(automation, { enabled: insights !== null });
  const state = toAutomationRunState(summary);
  const address = withFactoryParam(automationDetailPath(automation.id), factoryId);
  return (
    <AutomationRow
      automation={automation}
      address={address}
      state={state}
      testId="automation-list-row"
      impact={getAutomationImpactLabel(automation, summary?.summary?.completedTotal)}
      showsRuns={insights !== null}
    >
      <AutomationControls
        automation={automation}
        address={address}
        latestRun={state.latestRun}
        handlers={handlers}
      />
    </AutomationRow>
  );
});
