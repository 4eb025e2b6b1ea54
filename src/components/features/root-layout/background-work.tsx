import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { useCloudTelemetryConsentSync } from "./use-cloud-telemetry-consent-sync.ts";
import { useCloudTelemetryIdentity } from "./use-cloud-telemetry-identity.ts";
import { useLeaveRemovedBackend } from "./use-leave-removed-backend.ts";
import { useLocalAutomationTelemetryConsentSync } from "./use-local-automation-telemetry-consent-sync.ts";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { getBackendStatusLabel } from "#/components/blocks/backends/get-backend-status-label.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { PendingTaskAttachmentWatchers } from "#/contexts/pending-task-attachment-watchers.tsx";
import { useMigrateDefaultAgentProfile } from "#/hooks/agent-profiles/use-migrate-default-agent-profile.ts";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useSkillEnablementMigration } from "#/hooks/skills/use-skill-enablement-migration.ts";
import { useAutoActivateLlmProfile } from "#/hooks/llm-profiles/use-auto-activate-llm-profile.ts";
import { useSyncFreeModelFlags } from "#/hooks/llm-profiles/use-sync-free-model-flags.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import { showErrorToast } from "#/utils/toasts.tsx";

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

/** Screens go on without what the backend doesn't tell, which looks like lost work to whoever has not been told. */
function useBackendFailureNotice() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const health = useBackendsHealth(isNoBackend(backend) ? [] : [backend])[backend.id];
  const { data: settings } = useSettings();
  let notice: string | null = null;
  // A hosted agent may only sleep, and is being woken then.
  const patience = backend.dravSessionId ? 1 : 0;
  if (health?.isConnected === false && health.consecutiveFailures > patience) {
    notice = `${backend.name}: ${getBackendStatusLabel(t, backend, health)}`;
  } else if (health?.isConnected && isSubstituteSettings(settings)) {
    notice = settings?.substitute_reason || t(I18nKey.SETTINGS$FETCH_ERROR);
  }
  useEffect(() => {
    if (notice) showErrorToast(notice);
  }, [backend.id, notice]);
}

/** What the page does by itself, whatever it shows. Apart from the frame, which need not follow it. */
export function BackgroundWork() {
  useLocalAutomationTelemetryConsentSync();
  useCloudTelemetryConsentSync();
  useCloudTelemetryIdentity();
  useAutoActivateLlmProfile();
  useSyncFreeModelFlags();
  useSkillEnablementMigration();
  useMigrateDefaultAgentProfile();
  useSettingsLanguage();
  useBackendFailureNotice();
  useLeaveRemovedBackend();
  return <PendingTaskAttachmentWatchers />;
}
