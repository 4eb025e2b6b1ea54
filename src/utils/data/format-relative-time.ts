import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Whether there is no time to show. The backends leave the epoch in a time that was never set. */
export function isInvalidTimestamp(dateTime: string | null | undefined): boolean {
  return !dateTime || !Date.parse(dateTime);
}

export function formatDate(dateTime: string, language: string): string {
  return new Date(dateTime).toLocaleDateString(language, {
    year: "numeric",
    month: "short",
    day: "numeric",
  });
}

/** The age of a time in the user's words. Ask `isInvalidTimestamp` first. */
export function formatRelativeTime(
  dateTime: string,
  language: string,
  t: TFunction,
  now = Date.now(),
): string {
  const elapsed = now - Date.parse(dateTime);
  const days = Math.floor(elapsed / DAY);
  if (elapsed < MINUTE) return t(I18nKey.AUTOMATIONS$DETAIL$TIME_JUST_NOW);
  if (elapsed < HOUR) {
    return t(I18nKey.AUTOMATIONS$DETAIL$TIME_MINUTES_AGO, { count: Math.floor(elapsed / MINUTE) });
  }
  if (elapsed < DAY) {
    return t(I18nKey.AUTOMATIONS$DETAIL$TIME_HOURS_AGO, { count: Math.floor(elapsed / HOUR) });
  }
  if (days === 1) return t(I18nKey.AUTOMATIONS$DETAIL$TIME_YESTERDAY);
  if (days < 7) return t(I18nKey.AUTOMATIONS$DETAIL$TIME_DAYS_AGO, { count: days });
  return formatDate(dateTime, language);
}
