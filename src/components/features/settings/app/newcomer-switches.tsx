/*
 * Two switches that show again what the user has dismissed. What is stored is the dismissal, while
 * the switch stands for being shown, so each of them negates the value on the way in and again on
 * the way out. Neither takes props or reports to a form around it: a toggle goes straight to the
 * setter.
 */
import { useTranslation } from "react-i18next";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { useSidebarOnboardingChecklistDismissed } from "#/hooks/settings/use-sidebar-onboarding-checklist-dismissed.ts";
import {
  setHomeRecommendedAutomationsDismissed,
  useHomeRecommendedAutomationsDismissed,
} from "#/hooks/use-home-recommended-automations-dismissed.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Brings back what the user has put away. Acts at once, as putting it away does. */
export function GettingStartedChecklistSwitch() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // With isDismissed true the switch is off, and turning it on calls setDismissed(false). It stays
  // disabled while the value is loading or a change is under way.
  const { isDismissed, isLoading, isPending, setDismissed } =
    useSidebarOnboardingChecklistDismissed();
  return (
    <SettingsSwitch
      testId="show-getting-started-checklist-switch"
      isToggled={!isDismissed}
      isDisabled={isLoading || isPending}
      onToggle={(isShown) => setDismissed(!isShown)}
    >
      {t(I18nKey.SETTINGS$SHOW_GETTING_STARTED_CHECKLIST)}
    </SettingsSwitch>
  );
}

/**
 * The flag comes from the hook as a plain value and the setter is a module function, so there is
 * no loading or pending state to disable the switch for.
 */
export function RecommendedAutomationsSwitch() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsSwitch
      testId="show-recommended-automations-switch"
      isToggled={!useHomeRecommendedAutomationsDismissed()}
      onToggle={(isShown) => setHomeRecommendedAutomationsDismissed(!isShown)}
    >
      {t(I18nKey.SETTINGS$SHOW_RECOMMENDED_AUTOMATIONS)}
    </SettingsSwitch>
  );
}
