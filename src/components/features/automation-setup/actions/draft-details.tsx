/*
 * Renders a strip with the age of the draft, a badge for its test state and a button that leads to
 * the runs. The words of the badge come from describeDraftTestState, its colour is worked out here
 * from the same draft and runs. It keeps no state, so it changes only with what it is passed.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationDraft } from "#/types/automation.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { formatRelativeTime } from "#/utils/data/format-relative-time.ts";
import { describeDraftTestState } from "./describe-draft.ts";
import type { SetupActions } from "./use-setup-actions.ts";

/** What the server keeps of the form, and how its tests went. */
export function DraftDetails({
  draft,
  actions,
  onViewRuns,
}: {
  draft: AutomationDraft;
  actions: SetupActions;
  onViewRuns: () => void;
}) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { runs, saveState } = actions;
  // Also keeps the badge visible after a failed save: validation errors are still worth showing
  // then, while a test state is left out.
  const isInvalid = Boolean(draft.validationErrors?.length);
  // With no runs the status becomes "", which matches neither entry, so a valid draft that was
  // never tested keeps the success tone.
  const hasFailed = !isInvalid && ["FAILED", "CANCELLED"].includes(runs[0]?.status ?? "");
  const tone = isInvalid || hasFailed ? "danger" : "success";
  return (
    <section
      data-testid="setup-draft"
      className="border-border flex flex-wrap items-center justify-between gap-3 rounded-xl border px-4 py-3 text-sm"
    >
      <div className="flex min-w-0 flex-wrap items-center gap-x-3 gap-y-1">
        <h2 className="text-contrast font-medium">
          {t(I18nKey.AUTOMATION_SETUP$DRAFT_STATUS_TITLE)}
        </h2>
        <span className="text-muted text-xs">
          {formatRelativeTime(draft.updatedAt, i18n.language, t)}
        </span>
        {(isInvalid || saveState !== "error") && (
          <span className={cn("rounded-full px-2 py-0.5 text-xs", statusToneBadgeClassName[tone])}>
            {describeDraftTestState(draft, runs, t)}
          </span>
        )}
      </div>
      <BrandButton type="button" variant="secondary" onClick={onViewRuns}>
        {t(I18nKey.AUTOMATION_SETUP$VIEW_TEST_RUNS)}
      </BrandButton>
    </section>
  );
}
