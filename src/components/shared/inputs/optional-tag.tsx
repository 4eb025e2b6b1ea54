/*
 * Renders the translated word that marks something as optional, in small, muted text.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function OptionalTag() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return <span className="text-muted text-xs">{t(I18nKey.COMMON$OPTIONAL)}</span>;
}
