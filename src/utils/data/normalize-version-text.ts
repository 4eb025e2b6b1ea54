/** A version as a service tells it; null for what is none. */
export function normalizeVersionText(version: unknown): string | null {
  const text = typeof version === "string" ? version.trim() : "";
  return text === "" || text.toLowerCase() === "unknown" ? null : text;
}
