/*
 * Builds a new record and leaves both arguments as they are: {a: 1, b: {c: 2}} patched with {a:
 * null, b: {d: 3}} gives {b: {c: 2, d: 3}}.
 */
import { isRecord } from "./is-record.ts";

/** Records merge, a null removes, everything else replaces. */
export function mergePatch<Value>(value: Value, patch: unknown): Value {
  return merge(value, patch) as Value;
}

function merge(value: unknown, patch: unknown): unknown {
  if (!isRecord(patch)) return patch;
  const merged = new Map(Object.entries(isRecord(value) ? value : {}));
  for (const [key, change] of Object.entries(patch)) {
    if (change === null) merged.delete(key);
    else merged.set(key, merge(merged.get(key), change));
  }
  return Object.fromEntries(merged);
}
