import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { useCloudTelemetryConsentSync } from "./use-cloud-telemetry-consent-sync.ts";
import { useCloudTelemetryIdentity } from "./use-cloud-telemetry-identity.ts";
import { useLocalAutomationTelemetryConsentSync } from "./use-local-automation-telemetry-consent-sync.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { PendingTaskAttachmentWatchers } from "#/contexts/pending-task-attachment-watchers.tsx";
import { useMigrateDefaultAgentProfile } from "#/hooks/agent-profiles/use-migrate-default-agent-profile.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useAutoActivateLlmProfile } from "#/hooks/llm-profiles/use-auto-activate-llm-profile.ts";
import { useSyncFreeModelFlags } from "#/hooks/llm-profiles/use-sync-free-model-flags.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { isSubstituteSettings } from "#/api/settings.ts";
import { displayErrorToast } from "#/utils/browser/toasts.tsx";

/** The page speaks the language that the user has chosen on the backend. */
function useSettingsLanguage() {
  const { i18n } = useTranslation();
  const { data: settings } = useSettings();
  // Settings that could not be read say nothing about the user.
  const language = isSubstituteSettings(settings) ? null : settings?.language;
  useEffect(() => {
    if (language) void i18n.changeLanguage(language);
  }, [i18n, language]);
}

/** Screens go on with a substitute, which looks like lost settings to whoever has not been told. */
function useSettingsFailureNotice() {
  const { backend } = useActiveBackend();
  const hasFailed = isSubstituteSettings(useSettings().data);
  useEffect(() => {
    if (hasFailed) displayErrorToast(i18n.t(I18nKey.SETTINGS$FETCH_ERROR));
  }, [backend.id, hasFailed]);
}

/** What the page does by itself, whatever it shows. Apart from the frame, which need not follow it. */
export function BackgroundWork() {
  useLocalAutomationTelemetryConsentSync();
  useCloudTelemetryConsentSync();
  useCloudTelemetryIdentity();
  useAutoActivateLlmProfile();
  useSyncFreeModelFlags();
  useMigrateDefaultAgentProfile();
  useSettingsLanguage();
  useSettingsFailureNotice();
  return <PendingTaskAttachmentWatchers />;
}
