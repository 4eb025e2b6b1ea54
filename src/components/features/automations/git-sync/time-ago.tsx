import { useTranslation } from "react-i18next";
import { useNow } from "#/hooks/page/use-now.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatTimeDelta } from "#/utils/data/format-time-delta.ts";

/** Counts on by itself, which no screen reader has to tell. */
export function TimeAgo({ time, className }: { time: string; className?: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const now = useNow();
  return (
    <time dateTime={time} aria-live="off" className={className}>
      {t(I18nKey.CONVERSATION$TIME_AGO, { time: formatTimeDelta(time, now) })}
    </time>
  );
}
