/*
 * Shows the test runs of an automation, with a way back and a button to test again. Runs, draft
 * and notice come from the shared actions, while the automation itself is loaded here by its id.
 * Problems from the draft, the last action and the runs are merged by collectDraftProblems and
 * stand above the list.
 */
import { useTranslation } from "react-i18next";
import { AutomationRunRow } from "#/components/blocks/automation-runs/automation-run-row.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { useAutomation } from "#/hooks/automations/use-automation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { collectDraftProblems } from "./describe-draft.ts";
import { TestButton } from "./test-button.tsx";
import type { SetupActions } from "./use-setup-actions.ts";

/** In place of the form: how it went when it was tried. */
export function TestRuns({
  automationId,
  actions,
  onBack,
}: {
  automationId: string;
  actions: SetupActions;
  onBack: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { runs, serverDraft, notice } = actions;
  // Each row needs the automation as well as its run, so the list waits for this query even when
  // the runs are already there.
  const { data: automation } = useAutomation(automationId);
  // Here the button starts the test directly through actions.test. The problem texts can be keys
  // because collectDraftProblems returns each of them once.
  return (
    <div data-testid="setup-test-runs" className="flex flex-col gap-4">
      <BrandButton type="button" variant="secondary" onClick={onBack}>
        {t(I18nKey.BUTTON$BACK)}
      </BrandButton>
      <div className="flex items-center justify-between gap-4">
        <h2 className="text-contrast text-sm font-medium">
          {t(I18nKey.AUTOMATION_SETUP$TEST_RUNS)}
        </h2>
        <TestButton actions={actions} variant="primary" onTest={() => void actions.test()} />
      </div>
      {collectDraftProblems(serverDraft, notice, runs).map((problem) => (
        <ErrorAlert key={problem}>{problem}</ErrorAlert>
      ))}
      {automation && runs.length > 0 ? (
        <ul className="border-border-subtle overflow-hidden rounded-lg border">
          {runs.map((run) => (
            <AutomationRunRow
              key={run.id}
              automation={automation}
              run={run}
              isHighlighted={false}
            />
          ))}
        </ul>
      ) : (
        <p className="text-muted py-8 text-center text-sm">
          {t(I18nKey.AUTOMATIONS$DETAIL$NO_RUNS)}
          <br />
          {t(I18nKey.AUTOMATION_SETUP$TEST_RUNS_EMPTY_DESCRIPTION)}
        </p>
      )}
    </div>
  );
}
