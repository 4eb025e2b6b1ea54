/**
 * What a record holds under a key that came from outside, such as an address. Every object also
 * answers to names like "constructor".
 */
export const getOwn = <Value>(
  record: Readonly<Partial<Record<string, Value>>>,
  key: string | null | undefined,
): Value | undefined => (key != null && Object.hasOwn(record, key) ? record[key] : undefined);
