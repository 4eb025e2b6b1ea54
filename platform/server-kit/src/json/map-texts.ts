import { isRecord } from "./is-record.ts";

/** A copy of a JSON value with other texts. `field` is the name under which a text stands. */
export function mapTexts<Value>(
  value: Value,
  change: (text: string, field: string) => string | null,
): Value {
  const copy = (inner: unknown, field: string): unknown => {
    if (typeof inner === "string") return change(inner, field);
    if (Array.isArray(inner)) return inner.map((item) => copy(item, field));
    if (!isRecord(inner)) return inner;
    return Object.fromEntries(Object.entries(inner).map(([key, item]) => [key, copy(item, key)]));
  };
  return copy(value, "") as Value;
}
