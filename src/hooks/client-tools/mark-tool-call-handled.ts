import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";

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
export function markToolCallHandled(storageKey: string, toolCallId: string): Promise<boolean> {
  return runInTurn(storageKey, async () => {
    const isNew = addToList(storageKey, toolCallId);
    if (isNew) await new Promise((resolve) => setTimeout(resolve, STORAGE_DELAY_MS));
    return isNew;
  });
}
