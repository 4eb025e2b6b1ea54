/*
 * Shows a small translated note that a message was edited; whether it applies is for the caller to
 * check.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function MessageEditedMarker() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return <p className="text-muted text-xs italic">{t(I18nKey.CHAT_INTERFACE$MESSAGE_EDITED)}</p>;
}
