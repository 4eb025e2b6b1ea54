/** The events of a trigger in one text. Undefined for one that names none. */
export function joinEventKeys(on: unknown): string | undefined {
  if (typeof on === "string") return on;
  if (!Array.isArray(on)) return undefined;
  return on
    .filter((key) => typeof key === "string")
    .map((key) => key.trim())
    .filter(Boolean)
    .join(", ");
}
