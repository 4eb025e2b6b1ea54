import { createJSONStorage, type PersistOptions } from "zustand/middleware";
import type { ZodMiniType } from "zod/mini";
import {
  readBrowserStorage,
  type StorageArea,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { isRecord } from "#/utils/data/is-record.ts";

/**
 * How a store keeps the fields that outlive the page. A browser that keeps nothing doesn't stop it, and
 * a field that another version has left in another form is passed over, that field alone.
 */
export function keepInBrowser<State extends Kept, Kept extends object>(
  name: string,
  schemas: { [Name in keyof Kept]: ZodMiniType<Kept[Name]> },
  /** The session's is each tab's own, and ends with it. */
  area: StorageArea = "localStorage",
): PersistOptions<State, Kept> {
  const names = Object.keys(schemas) as (keyof Kept)[];
  return {
    name,
    storage: createJSONStorage<Kept>(() => ({
      getItem: (key) => readBrowserStorage(area, key),
      setItem: (key, value) => void writeBrowserStorage(area, key, value),
      removeItem: (key) => void writeBrowserStorage(area, key, null),
    })),
    partialize: (state) => Object.fromEntries(names.map((field) => [field, state[field]])) as Kept,
    merge(stored, initial) {
      const fields = isRecord(stored) ? stored : {};
      const state = { ...initial };
      for (const field of names) {
        const kept = schemas[field].safeParse(fields[String(field)]);
        if (kept.success) Object.assign(state, { [field]: kept.data });
      }
      return state;
    },
  };
}
