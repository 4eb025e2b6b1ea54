import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";

/** For what could not be read, which is not the same as that there is none. */
export function UnreadableText({ error }: { error?: unknown }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <span role="alert" className="wrap-anywhere">
      {t(I18nKey.CONVERSATION$STATE_UNREADABLE)} {error ? getRequestErrorMessage(error, "") : ""}
    </span>
  );
}
