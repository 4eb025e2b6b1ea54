import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsLoading } from "#/components/blocks/settings-form/settings-loading.tsx";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AppPreferences } from "./app-preferences.ts";
import { AppSettingsForm } from "./app-settings-form.tsx";
import { RunningVersions } from "./running-versions.tsx";

function StoredAppSettings() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings, isLoading } = useSettings();
  const readAgain = useReadSettingsAgain();
  // Not in the form, which learns of newly stored settings later: what was just saved would flicker.
  const [edits, setEdits] = useState<Partial<AppPreferences>>({});

  if (isLoading) return <SettingsLoading onRetry={readAgain} />;
  const unreadable = (
    <SettingsNotice
      testId="settings-unreadable"
      text={settings?.substitute_reason || t(I18nKey.SETTINGS$FETCH_ERROR)}
      onRetry={readAgain}
    />
  );
  // Defaults in place of the user's own settings would be saved with the first change.
  if (!settings || settings.is_substitute === "defaults") return unreadable;
  return (
    <>
      {settings.is_substitute && unreadable}
      <AppSettingsForm settings={settings} edits={edits} setEdits={setEdits} />
    </>
  );
}

export function AppSettingsPage() {
  const { backend, orgId } = useActiveBackend();
  return (
    <>
      {/* What was typed for one backend is not meant for the next. */}
      <StoredAppSettings key={JSON.stringify([backend.id, backend.connectionRevision, orgId])} />
      <RunningVersions />
    </>
  );
}
