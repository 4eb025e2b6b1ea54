/**
 * Condenses a detail record into one line: a text, then its tags in the order of TAGS, with blank
 * or nested values left out.
 */
const TAGS = ["phase", "kind", "source", "operation", "code", "status_code"];

function toPart(value: unknown): string {
  if (typeof value === "string") return value.trim();
  return typeof value === "number" || typeof value === "boolean" ? String(value) : "";
}

/** What the backend knows of a fault of its own, in one line. */
export function formatStatusDetail(
  detail: Readonly<Record<string, unknown>> | null | undefined,
): string | null {
  if (!detail) return null;
  const text = toPart(detail.formatted_detail) || toPart(detail.detail);
  // The code 0 becomes "0", which is truthy, so the filter keeps it.
  const tags = TAGS.map((name) => toPart(detail[name]))
    .filter(Boolean)
    .join(" · ");
  if (text && tags) return `${text} (${tags})`;
  return text || tags || JSON.stringify(detail);
}
