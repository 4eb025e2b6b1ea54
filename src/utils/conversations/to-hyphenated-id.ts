const UUID = /^([\da-f]{8})-?([\da-f]{4})-?([\da-f]{4})-?([\da-f]{4})-?([\da-f]{12})$/i;

/** As agent servers write ids. Links leave the hyphens out. What is no such id stays as it is. */
export function toHyphenatedId(id: string): string {
  const [, ...parts] = UUID.exec(id) ?? [];
  return parts.length > 0 ? parts.join("-").toLowerCase() : id;
}
