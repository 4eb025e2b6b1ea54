import { isRecord } from "#/utils/data/is-record.ts";

/** The value at a path such as "llm.model"; undefined where the path breaks off. */
export function lookupDotted(root: object | null | undefined, key: string): unknown {
  let value: unknown = root;
  for (const part of key.split(".")) {
    if (typeof value !== "object" || value === null || !Object.hasOwn(value, part)) {
      return undefined;
    }
    value = (value as Record<string, unknown>)[part];
  }
  return value;
}

/** Writes the value at a path, in place. Whatever stands in the way gives way to an object. */
export function setDotted(root: Record<string, unknown>, key: string, value: unknown): void {
  const parts = key.split(".");
  // The path comes from a server's schema, and this part would lead to what all objects share.
  if (parts.includes("__proto__")) throw new Error(`"${key}" can't be the name of a setting.`);
  const last = parts.pop() ?? "";
  let parent = root;
  for (const part of parts) {
    const child = Object.hasOwn(parent, part) ? parent[part] : undefined;
    const next = isRecord(child) ? child : {};
    parent[part] = next;
    parent = next;
  }
  parent[last] = value;
}
