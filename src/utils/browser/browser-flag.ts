import { readBrowserStorage, writeBrowserStorage } from "./browser-storage.ts";

/** A yes or no that the browser keeps, and that all its tabs follow. No until it has been set. */
export function createBrowserFlag(key: string) {
  const changeEvent = `${key}-change`;
  return {
    read: () => readBrowserStorage("localStorage", key) === "true",
    write: (isSet: boolean) => {
      writeBrowserStorage("localStorage", key, String(isSet));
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
