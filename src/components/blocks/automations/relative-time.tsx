/*
 * Shows a time as words relative to now, with the full local date as its title and the given
 * string kept in dateTime.
 */
import { useTranslation } from "react-i18next";
import { useNow } from "#/hooks/page/use-now.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formatRelativeTime } from "#/utils/data/format-relative-time.ts";

const MINUTE_MS = 60_000;

/** How long ago something was. It stays true while the page is open. */
export function RelativeTime({ time, className }: { time: string; className?: string }) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Handed to the formatter below, so the words are worked out again whenever this hook gives a
  // new value.
  const now = useNow(true, MINUTE_MS);
  return (
    <time
      dateTime={time}
      title={new Date(time).toLocaleString(i18n.language)}
      className={className}
    >
      {formatRelativeTime(time, i18n.language, t, now)}
    </time>
  );
}
