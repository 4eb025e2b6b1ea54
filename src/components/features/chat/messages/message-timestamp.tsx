import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  formatAbsoluteTimestamp,
  formatRelativeTime,
} from "#/components/features/chat/steps/event-timestamps.ts";

export function MessageTimestamp({ timestamp }: { timestamp: string }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const absolute = formatAbsoluteTimestamp(timestamp, i18n.language);
  if (!absolute) return null;
  return (
    <time dateTime={timestamp} title={absolute} className="text-muted text-xs">
      {formatRelativeTime(timestamp, i18n.language, t(I18nKey.CHAT_INTERFACE$TIMESTAMP_JUST_NOW))}
    </time>
  );
}
