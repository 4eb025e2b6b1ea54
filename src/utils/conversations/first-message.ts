import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

// What a conversation was started with, until it is known to exist: a cloud may forget a start, and
// the page may have been loaded again by then.

const getKey = (id: string) => `vq:first-message-${id}`;

/** Takes the id of the start task's placeholder or of the conversation. */
export const getFirstMessage = (id: string): string | null =>
  readBrowserStorage("sessionStorage", getKey(id));

/** Null forgets it. */
export function setFirstMessage(id: string, text: string | null): void {
  writeBrowserStorage("sessionStorage", getKey(id), text);
}
