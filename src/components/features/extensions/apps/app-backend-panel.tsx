/*
 * Shows the state of one app's backend and, if the app asks for secrets, their names and a
 * warning. The status line stays empty while the status is loading, and says that backends are
 * unsupported if none has come after that. A grant that is still current can be revoked here, and
 * a failed attempt shows an alert below.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { useAppBackend } from "#/hooks/tavrel-extensions/use-app-backend.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { hasCurrentGrant } from "#/utils/extensions/has-current-grant.ts";

/**
 * The secrets are given by name, and the names are shown joined by commas. An empty list hides the
 * warning and also the button for revoking.
 */
type AppBackendPanelProps = { name: string; requiredSecrets: string[] };

/** How an app's own backend is, and which secrets it has. */
export function AppBackendPanel({ name, requiredSecrets }: AppBackendPanelProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The status and the mutation that revokes come from the same hook, which is bound to this one
  // app by its name.
  const { status, isPending, revocation } = useAppBackend(name);
  const needsSecrets = requiredSecrets.length > 0;
  return (
    <div className="border-border-subtle text-muted flex flex-col items-start gap-2 border-t pt-3 text-xs">
      {needsSecrets && (
        <>
          <p className="wrap-anywhere">
            {t(I18nKey.SETTINGS$APPS_BACKEND_SECRETS, { names: requiredSecrets.join(", ") })}
          </p>
          <p>{t(I18nKey.SETTINGS$APPS_BACKEND_WARNING)}</p>
        </>
      )}
      <p role="status" className="wrap-anywhere">
        {status
          ? t(I18nKey.SETTINGS$APPS_BACKEND_STATE, { state: status.state })
          : !isPending && t(I18nKey.SETTINGS$APPS_BACKEND_UNSUPPORTED)}
      </p>
      {needsSecrets && status && hasCurrentGrant(status) && (
        <>
          <p>{t(I18nKey.SETTINGS$APPS_BACKEND_APPROVED)}</p>
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={revocation.isPending}
            onClick={() => revocation.mutate()}
          >
            {t(I18nKey.SETTINGS$APPS_BACKEND_REVOKE)}
          </BrandButton>
        </>
      )}
      {revocation.isError && <ErrorAlert>{t(I18nKey.SETTINGS$APPS_BACKEND_ERROR)}</ErrorAlert>}
    </div>
  );
}
