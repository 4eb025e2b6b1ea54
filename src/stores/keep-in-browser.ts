import { createJSONStorage } from "zustand/middleware";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

/** Where stores keep what outlives the page. A browser that keeps nothing doesn't stop them. */
export const keptInBrowser = <Kept>() =>
  createJSONStorage<Kept>(() => ({
    getItem: (key) => readBrowserStorage("localStorage", key),
    setItem: (key, value) => void writeBrowserStorage("localStorage", key, value),
    removeItem: (key) => void writeBrowserStorage("localStorage", key, null),
  }));
