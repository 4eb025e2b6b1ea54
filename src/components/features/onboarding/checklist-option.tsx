/*
 * Shows a checkbox that mirrors whether the sidebar's onboarding checklist is dismissed, with one
 * hook for reading and writing. Ticking it passes true to the hook's setter and clearing it passes
 * false; no copy is held here. It is disabled while the value loads or a change is pending.
 */
import { useTranslation } from "react-i18next";
import { useSidebarOnboardingChecklistDismissed } from "#/hooks/settings/use-sidebar-onboarding-checklist-dismissed.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** For users who want to find their own way from here. */
export function ChecklistOption() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isDismissed, isLoading, isPending, setDismissed } =
    useSidebarOnboardingChecklistDismissed();
  return (
    <label className="flex cursor-pointer items-center gap-2 text-sm text-white/80 hover:text-white">
      <input
        type="checkbox"
        data-testid="onboarding-skip-getting-started-checklist"
        checked={isDismissed}
        disabled={isLoading || isPending}
        onChange={(event) => setDismissed(event.target.checked)}
      />
      {t(I18nKey.ONBOARDING$SKIP_GETTING_STARTED_CHECKLIST)}
    </label>
  );
}
