/*
 * Chooses what the user sees around the webhook list: a loading line, a final error, or the
 * children with a retry banner above them when something failed. The checks run in order, and each
 * early return keeps the children from being rendered.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import type { AutomationPermissions } from "#/hooks/automations/use-automation-permissions.ts";
import type { useCustomWebhooks } from "#/hooks/automations/use-custom-webhooks.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

type CustomWebhooksStateProps = {
  permissions: AutomationPermissions;
  list: ReturnType<typeof useCustomWebhooks>;
  children: ReactNode;
};

/** Says why there is no list, or that it may be out of date. */
export function CustomWebhooksState({
  permissions: { canView, isLoading, isUnknown, checkAgain },
  list: { data, error, refetch },
  children,
}: CustomWebhooksStateProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const status = getHttpStatus(error);
  // With permission but neither data nor error, the first answer is still to come.
  if (isLoading || (canView && !data && !error)) {
    return (
      <p role="status" className="text-muted text-sm">
        {t(I18nKey.AUTOMATIONS$EVENTS$LOADING)}
      </p>
    );
  }
  // While the permissions are unknown, a false canView is no refusal, so that case goes on to the
  // banner that can be retried.
  if (!isUnknown && (!canView || status === 403)) {
    return <ErrorAlert>{t(I18nKey.AUTOMATIONS$EVENTS$FETCH_ERROR)}</ErrorAlert>;
  }
  if (status === 404) return <ErrorAlert>{t(I18nKey.AUTOMATIONS$EVENTS$UNSUPPORTED)}</ErrorAlert>;
  // Data and an error together show the banner above the older list; an error alone shows just the
  // banner. Unknown permissions are retried before the list is.
  return (
    <>
      {(isUnknown || error) && (
        <div className="flex flex-wrap items-center gap-3">
          <ErrorAlert className="flex-1">{t(I18nKey.AUTOMATIONS$EVENTS$FETCH_ERROR)}</ErrorAlert>
          <BrandButton
            type="button"
            variant="secondary"
            onClick={isUnknown ? checkAgain : () => void refetch()}
          >
            {t(I18nKey.AUTOMATIONS$ERROR_RETRY)}
          </BrandButton>
        </div>
      )}
      {data && children}
    </>
  );
}
