/*
 * Shows a failed marketplace request as a notice that offers another try.
 */
import { useTranslation } from "react-i18next";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";

type MarketplaceLoadErrorProps = {
  testId: string;
  error: Error;
  /**
   * Returns a promise of any kind, so a query's `refetch` can be passed as it is.
   */
  onRetry: () => Promise<unknown>;
};

/**
 * Everything but `error` goes on to `SettingsNotice` untouched, so a prop added to the type
 * arrives there too.
 */
export function MarketplaceLoadError({ error, ...notice }: MarketplaceLoadErrorProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsNotice {...notice} text={getRequestErrorMessage(error, t(I18nKey.ERROR$GENERIC))} />
  );
}
