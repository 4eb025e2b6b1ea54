import { useState } from "react";
import { useTranslation } from "react-i18next";
import { isSubstituteSettings, type Settings } from "#/api/settings.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { InputSkeleton, SwitchSkeleton } from "#/components/shared/inputs/input-skeletons.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AppSettingsForm } from "./app-settings-form.tsx";
import { RunningVersions } from "./running-versions.tsx";

function AppSettingsSkeleton() {
  return (
    <div data-testid="app-settings-skeleton" className="flex flex-col gap-6">
      <InputSkeleton />
      <SwitchSkeleton />
      <SwitchSkeleton />
    </div>
  );
}

/** Never fills the form from what stands in for settings that could not be read. */
function StoredAppSettings() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data, isFetching, refetch } = useSettings();
  const [settings, setSettings] = useState<Settings>();
  const hasFailed = isSubstituteSettings(data);
  if (data && !hasFailed && data !== settings) setSettings(data);
  return (
    <>
      {hasFailed && (
        <ErrorAlert className="flex flex-wrap items-center justify-between gap-3">
          {t(I18nKey.SETTINGS$FETCH_ERROR)}
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={isFetching}
            onClick={() => void refetch()}
          >
            {t(I18nKey.BUTTON$RETRY)}
          </BrandButton>
        </ErrorAlert>
      )}
      {settings && <AppSettingsForm settings={settings} />}
      {!settings && !hasFailed && <AppSettingsSkeleton />}
    </>
  );
}

export function AppSettingsPage() {
  const { backend, orgId } = useActiveBackend();
  return (
    <>
      {/* What was typed for one backend is not meant for the next. */}
      <StoredAppSettings key={`${backend.id}:${orgId ?? ""}`} />
      <RunningVersions />
    </>
  );
}
