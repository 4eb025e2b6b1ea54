/*
 * Turns the timestamp strings of events into texts for the chat, either absolute or as an age.
 * Both ways parse first and hand on null for a string that is no time, so callers must expect
 * null. The Intl formatters come from caches that live as long as the module.
 */
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** A formatter takes long to make, and a long conversation asks for one with each row. */
function forEachLanguage<Format>(create: (language: string) => Format) {
  // Each call of forEachLanguage has a map of its own, so the four formats don't mix. Entries are
  // never dropped; there is one for each language asked for.
  const formats = new Map<string, Format>();
  return (language: string): Format => {
    const format = formats.get(language) ?? create(language);
    formats.set(language, format);
    return format;
  };
}

const getMomentFormat = forEachLanguage(
  (language) => new Intl.DateTimeFormat(language, { dateStyle: "medium", timeStyle: "short" }),
);
const getDayFormat = forEachLanguage(
  (language) => new Intl.DateTimeFormat(language, { month: "short", day: "numeric" }),
);
const getDayOfYearFormat = forEachLanguage(
  (language) =>
    new Intl.DateTimeFormat(language, { month: "short", day: "numeric", year: "numeric" }),
);
/**
 * "always" keeps the number in the text: "1 day ago" rather than "yesterday".
 */
const getAgeFormat = forEachLanguage(
  (language) => new Intl.RelativeTimeFormat(language, { numeric: "always", style: "long" }),
);

/** Null for what is no time. */
export function parseEventTimestamp(timestamp: string): Date | null {
  const time = parseServerTimestamp(timestamp);
  // An invalid Date is still an object, and Intl formatters throw a RangeError on it, so it is
  // turned into null here.
  return Number.isNaN(time.getTime()) ? null : time;
}

export function formatAbsoluteTimestamp(timestamp: string, language: string): string | null {
  const time = parseEventTimestamp(timestamp);
  return time && getMomentFormat(language).format(time);
}

/** The age of a message in the chat. The lists of the other screens word theirs differently. */
export function formatRelativeTime(
  timestamp: string,
  language: string,
  justNow: string,
  now: Date = new Date(),
): string | null {
  const time = parseEventTimestamp(timestamp);
  if (!time) return null;
  const elapsed = now.getTime() - time.getTime();
  // A time ahead of `now`, as when two clocks disagree, gives a negative age and ends here too.
  if (elapsed < MINUTE) return justNow;
  if (elapsed >= 7 * DAY) {
    // Both years are read in the local time zone, which is also the one the formatters use.
    const isThisYear = time.getFullYear() === now.getFullYear();
    return (isThisYear ? getDayFormat : getDayOfYearFormat)(language).format(time);
  }
  const format = getAgeFormat(language);
  // Rounded down before the sign is turned: 119 seconds give -1, while rounding -1.98 down would
  // give -2.
  if (elapsed < HOUR) return format.format(-Math.floor(elapsed / MINUTE), "minute");
  if (elapsed < DAY) return format.format(-Math.floor(elapsed / HOUR), "hour");
  return format.format(-Math.floor(elapsed / DAY), "day");
}
