import { parseServerTimestamp } from "./format-time-delta.ts";

/** Null for what is no time. Without a language, the browser's own counts. */
export function formatMoment(timestamp: string | null, language?: string): string | null {
  const time = parseServerTimestamp(timestamp ?? "");
  if (Number.isNaN(time.getTime())) return null;
  return time.toLocaleString(language, { dateStyle: "medium", timeStyle: "short" });
}
