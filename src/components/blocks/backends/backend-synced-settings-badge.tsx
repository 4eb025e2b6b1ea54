/*
 * Tells the user which backend the settings are synced with, by putting the synced label and the
 * active backend's host into one translated sentence; both are read from hooks, so it takes no
 * props.
 */
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendSyncedLabel } from "#/hooks/cloud/use-backend-synced-label.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function BackendSyncedSettingsBadge() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { host } = useActiveBackend().backend;
  const name = useBackendSyncedLabel();
  return (
    <p data-testid="backend-synced-settings-badge" className="text-muted text-xs wrap-break-word">
      {t(I18nKey.SETTINGS$BACKEND_SYNCED_BADGE, { name, host })}
    </p>
  );
}
