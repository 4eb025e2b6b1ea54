import type { ZodMiniType } from "zod/mini";

export type StorageArea = "localStorage" | "sessionStorage";

/** Null also where the browser denies its storage, or where there is no browser. */
export function readBrowserStorage(area: StorageArea, key: string): string | null {
  try {
    return window[area].getItem(key);
  } catch {
    return null;
  }
}

export function listBrowserStorage(area: StorageArea): string[] {
  try {
    return Object.keys(window[area]);
  } catch {
    return [];
  }
}

const keysNotKept = new Set<string>();

/** Null removes the entry. False when the browser kept nothing, which the console hears once a key. */
export function writeBrowserStorage(area: StorageArea, key: string, value: string | null): boolean {
  try {
    if (value === null) window[area].removeItem(key);
    else window[area].setItem(key, value);
    return true;
  } catch (error) {
    if (typeof window !== "undefined" && !keysNotKept.has(key)) {
      keysNotKept.add(key);
      console.warn(
        `[storage] The browser does not keep "${key}", so changes to it are lost when this page closes. Let this site store data, or make room for it.`,
        error,
      );
    }
    return false;
  }
}

/** Undefined for what is no JSON. */
export function parseStoredJson(text: string | null): unknown {
  try {
    return JSON.parse(text ?? "");
  } catch {
    return undefined;
  }
}

/** Null for what is missing or has another form than the schema's. */
export function readStored<Value>(
  area: StorageArea,
  key: string,
  schema: ZodMiniType<Value>,
): Value | null {
  return schema.safeParse(parseStoredJson(readBrowserStorage(area, key))).data ?? null;
}
