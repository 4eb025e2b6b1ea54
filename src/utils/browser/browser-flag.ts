import { createBrowserValue } from "./browser-value.ts";

/** A yes or no that the browser keeps, and that all its tabs follow. No until it has been set. */
export function createBrowserFlag(key: string) {
  const { read, write, subscribe } = createBrowserValue(key);
  return {
    read: () => read() === "true",
    write: (isSet: boolean) => write(String(isSet)),
    subscribe,
  };
}
