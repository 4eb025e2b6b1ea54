/** The agent server writes its times in UTC, mostly without saying so. */
export function parseServerTimestamp(dateTime: string): Date {
  const namesZone = /(Z|[+-]\d{2}:?\d{2})$/i.test(dateTime);
  return new Date(namesZone ? dateTime : `${dateTime}Z`);
}

/** A compact age such as "42s" or "2mo", the same in every language. Empty for what is no time. */
export function formatTimeDelta(time: Date | string, now = Date.now()): string {
  const date = typeof time === "string" ? parseServerTimestamp(time) : time;
  // A server's clock may be a little ahead of this one.
  const seconds = Math.max(0, Math.floor((now - date.getTime()) / 1000));
  if (Number.isNaN(seconds)) return "";
  if (seconds < 60) return `${seconds}s`;
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return `${minutes}m`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h`;
  const days = Math.floor(hours / 24);
  if (days < 30) return `${days}d`;
  const months = Math.floor(days / 30);
  return months < 12 ? `${months}mo` : `${Math.floor(months / 12)}y`;
}
