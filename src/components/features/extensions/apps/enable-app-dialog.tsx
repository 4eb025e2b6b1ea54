/*
 * Asks for consent before an app is switched on, and for the secrets its backend requires if it
 * has one to approve. The approval status, the saved secrets and the user's own ticks are combined
 * on each render into `granted`, `missing` and `canConfirm`, which steer the list, the alert and
 * the confirm button. Confirming sends the granted names together with the revision from the
 * status, and success closes the dialog.
 */
import type { TavrelExtension } from "@velquin/agent-server-client";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { ProfileScopeList } from "#/components/shared/inputs/profile-scope-list.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { useSearchSecrets } from "#/hooks/secrets/use-search-secrets.ts";
import { useAppBackendToApprove } from "#/hooks/tavrel-extensions/use-app-backend-to-approve.ts";
import { useSetTavrelExtensionEnabled } from "#/hooks/tavrel-extensions/use-tavrel-extension-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { hasCurrentGrant } from "#/utils/extensions/has-current-grant.ts";
import { AppOrigin } from "./app-origin.tsx";
import { getAppTitle } from "./get-app-title.ts";

type EnableAppDialogProps = { extension: TavrelExtension; onClose: () => void };

/** Asks whether the user trusts an app, and its backend with his secrets. */
export function EnableAppDialog({ extension, onClose }: EnableAppDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate: setEnabled, isPending, error } = useSetTavrelExtensionEnabled();
  const { name, installed_at, manifest } = extension;
  // What runs there already has got its secrets.
  const appBackend = extension.enabled ? undefined : manifest.backend;
  const hasBackend = appBackend !== undefined;
  // Empty for an app without a backend to approve, which also keeps the secrets from being
  // searched and the list from being shown.
  const required = appBackend?.secret_refs ?? [];
  const { data: status, isError } = useAppBackendToApprove(name, { enabled: hasBackend });
  const secrets = useSearchSecrets({ enabled: required.length > 0 });
  // Undefined until the user first toggles something. That differs from an empty array, which
  // means he has unticked everything.
  const [choice, setChoice] = useState<string[]>();

  // Before the first toggle, an earlier grant is taken over if it is still current. With a current
  // grant of ["A"], `granted` starts as ["A"]; unticking A makes `choice` [], and since `??`
  // passes over only null and undefined, the old grant does not come back.
  const granted = choice ?? (status && hasCurrentGrant(status) ? status.secret_refs : []);
  const saved = new Map(secrets.data.map((secret) => [secret.name, secret]));
  // Nothing counts as missing while the secrets load, or the alert would name every one of them
  // for a moment. Later, required ["A", "B"] with only A saved gives ["B"].
  const missing = secrets.isLoading ? [] : required.filter((secret) => !saved.has(secret));
  // A backend needs a known revision, no missing secret and a tick for each required one: required
  // ["A", "B"] with granted ["A"] keeps the button disabled. If it requires no secrets, the
  // revision alone is enough.
  const canConfirm =
    !hasBackend ||
    (Boolean(status?.revision) &&
      missing.length === 0 &&
      required.every((secret) => granted.includes(secret)));

  function confirm() {
    // Consent is bound to the revision that was loaded for this dialog. Without a revision none is
    // sent.
    const consent = status?.revision
      ? { revision: status.revision, secret_refs: granted }
      : undefined;
    // Closing waits for success, so a failure stays visible in the alert below the list.
    setEnabled({ name, installed_at, enabled: true, consent }, { onSuccess: onClose });
  }

  return (
    <ConfirmationModal
      text={t(I18nKey.SETTINGS$APPS_ENABLE_CONFIRM)}
      confirmText={t(I18nKey.SETTINGS$APPS_ENABLE_ACTION)}
      confirmDisabled={!canConfirm}
      isConfirming={isPending}
      onConfirm={confirm}
      onCancel={onClose}
    >
      <div className="flex flex-col gap-1">
        <h3 className="text-contrast text-sm font-medium wrap-anywhere">
          {getAppTitle(extension)}
        </h3>
        <AppOrigin extension={extension} />
      </div>
      {required.length > 0 && (
        <>
          <p className="text-muted text-sm">{t(I18nKey.SETTINGS$APPS_BACKEND_WARNING)}</p>
          <ProfileScopeList
            testId="app-secret"
            items={required.map((secret) => saved.get(secret) ?? { name: secret })}
            selected={granted}
            isDisabled={isPending || !status || secrets.isLoading || missing.length > 0}
            onToggle={(secret, isOn) =>
              setChoice([...granted.filter((other) => other !== secret), ...(isOn ? [secret] : [])])
            }
          />
        </>
      )}
      {missing.length > 0 && (
        <ErrorAlert>
          {t(I18nKey.SETTINGS$APPS_BACKEND_SECRETS, { names: missing.join(", ") })}
          {" — "}
          <NavigationLink to="/settings/secrets" className="underline underline-offset-2">
            {t(I18nKey.COMMAND_MENU$SECRETS_SETTINGS_TITLE)}
          </NavigationLink>
        </ErrorAlert>
      )}
      {(isError || error) && (
        <ErrorAlert>
          {getRequestErrorMessage(error, t(I18nKey.SETTINGS$APPS_BACKEND_ERROR))}
        </ErrorAlert>
      )}
    </ConfirmationModal>
  );
}
