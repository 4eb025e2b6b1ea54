/*
 * Lists the experimental features that the backend reports, each with a switch that saves at once.
 * The query decides which of four views is shown: loading, unreadable, empty or the list. A toggle
 * goes to the update mutation, and the switch keeps showing the value from the query, as no copy
 * is held here.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { SettingsLoading } from "#/components/blocks/settings-form/settings-loading.tsx";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { SwitchSkeleton } from "#/components/shared/inputs/input-skeletons.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  experimentalFeaturesQueryKey,
  useExperimentalFeatures,
} from "#/hooks/settings/use-experimental-features.ts";
import { useUpdateExperimentalFeature } from "#/hooks/settings/use-update-experimental-feature.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlSwitchDescriptionClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

export function ExperimentalSettingsPage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const queryClient = useQueryClient();
  const { data: features, isLoading } = useExperimentalFeatures();
  const { mutate: updateFeature, isPending } = useUpdateExperimentalFeature();
  // Resetting, unlike invalidating, also drops the stored result and error. The page therefore
  // goes back to its loading view while the active query runs again, instead of leaving the notice
  // in place. The key is built for the current backend, so other backends' entries are left alone.
  const readAgain = () =>
    queryClient.resetQueries({ queryKey: experimentalFeaturesQueryKey(backend) });

  if (isLoading) return <SettingsLoading placeholder={<SwitchSkeleton />} onRetry={readAgain} />;
  // Loading is ruled out above, so no data here means the list couldn't be had. This has to come
  // before the length is read.
  if (!features) {
    return (
      <SettingsNotice
        testId="experimental-settings-unreadable"
        text={<span className="text-danger">{t(I18nKey.SETTINGS$EXPERIMENTAL_LOAD_FAILED)}</span>}
        onRetry={readAgain}
      />
    );
  }
  // An empty list is a valid answer and not a failure, so it gets a plain sentence without a
  // retry.
  if (features.length === 0) {
    return <p className="text-muted text-sm">{t(I18nKey.SETTINGS$EXPERIMENTAL_EMPTY)}</p>;
  }
  // All switches share one mutation, so a pending change disables every one of them and a second
  // can't start before the first has ended. The feature key also forms the id that links a switch
  // to its description, so it must be unique in the list.
  return (
    <div data-testid="experimental-settings-screen" className="flex flex-col gap-6">
      {features.map(({ key, label, description, enabled }) => (
        <div key={key} className="flex flex-col gap-1">
          <SettingsSwitch
            testId={`experimental-feature-${key}`}
            isToggled={enabled}
            isDisabled={isPending}
            ariaDescribedBy={`experimental-feature-${key}-description`}
            onToggle={(isOn) => updateFeature({ key, enabled: isOn })}
          >
            {label}
          </SettingsSwitch>
          <p
            id={`experimental-feature-${key}-description`}
            className={cn("text-muted text-xs", formControlSwitchDescriptionClassName)}
          >
            <bdi>{description}</bdi>
          </p>
        </div>
      ))}
      <p className="border-divider text-muted border-t pt-4 text-xs">
        {t(I18nKey.SETTINGS$EXPERIMENTAL_NOTICE)}
      </p>
    </div>
  );
}
