import { readBrowserStorage, writeBrowserStorage } from "./browser-storage.ts";

/** A text that the browser keeps, and that all its tabs follow. Null until it has been set. */
export function createBrowserValue(key: string) {
  const changeEvent = `${key}-change`;
  return {
    read: () => readBrowserStorage("localStorage", key),
    write: (value: string | null) => {
      writeBrowserStorage("localStorage", key, value);
      window.dispatchEvent(new Event(changeEvent));
    },
    subscribe: (listener: () => void) => {
      // The browser tells only the other tabs of a change.
      const events = [changeEvent, "storage"];
      for (const event of events) window.addEventListener(event, listener);
      return () => {
        for (const event of events) window.removeEventListener(event, listener);
      };
    },
  };
}
