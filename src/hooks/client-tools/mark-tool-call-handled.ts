import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";

/** Another window learns of a change to the storage a moment after it happened. */
const STORAGE_DELAY_MS = 50;

function addToList(storageKey: string, toolCallId: string): boolean {
  const stored = parseStoredJson(readBrowserStorage("localStorage", storageKey));
  const handled = Array.isArray(stored) ? stored.filter((id) => typeof id === "string") : [];
  if (handled.includes(toolCallId)) return false;
  writeBrowserStorage("localStorage", storageKey, JSON.stringify([...handled, toolCallId]));
  return true;
}

/**
 * Whether the call is still to be carried out, which holds for one caller only: windows that show the
 * same conversation all get the call at the same moment, and a reload may bring it again.
 */
export async function markToolCallHandled(
  storageKey: string,
  toolCallId: string,
  /** Browsers have it on secure pages only. */
  locks: Pick<LockManager, "request"> | undefined = navigator.locks,
): Promise<boolean> {
  if (!locks) return addToList(storageKey, toolCallId);
  return locks.request(storageKey, async () => {
    const isNew = addToList(storageKey, toolCallId);
    if (isNew) await new Promise((resolve) => setTimeout(resolve, STORAGE_DELAY_MS));
    return isNew;
  });
}
