const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** Servers leave the zone out and mean UTC. */
export function parseEventTimestamp(timestamp: string): Date | null {
  const hasZone = /(Z|[+-]\d{2}:?\d{2})$/i.test(timestamp);
  const time = new Date(hasZone ? timestamp : `${timestamp}Z`);
  return Number.isNaN(time.getTime()) ? null : time;
}

export function formatAbsoluteTimestamp(timestamp: string, language: string): string | null {
  const time = parseEventTimestamp(timestamp);
  if (!time) return null;
  return new Intl.DateTimeFormat(language, { dateStyle: "medium", timeStyle: "short" }).format(
    time,
  );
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
  if (elapsed < MINUTE) return justNow;
  if (elapsed >= 7 * DAY) {
    const isThisYear = time.getFullYear() === now.getFullYear();
    return new Intl.DateTimeFormat(language, {
      month: "short",
      day: "numeric",
      year: isThisYear ? undefined : "numeric",
    }).format(time);
  }
  const format = new Intl.RelativeTimeFormat(language, { numeric: "always", style: "long" });
  if (elapsed < HOUR) return format.format(-Math.floor(elapsed / MINUTE), "minute");
  if (elapsed < DAY) return format.format(-Math.floor(elapsed / HOUR), "hour");
  return format.format(-Math.floor(elapsed / DAY), "day");
}
