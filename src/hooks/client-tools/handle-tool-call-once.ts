import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";

/** Another window learns of a change to the storage a moment after it happened. */
const STORAGE_DELAY_MS = 50;

function readHandled(storageKey: string): string[] {
  const stored = parseStoredJson(readBrowserStorage("localStorage", storageKey));
  return Array.isArray(stored) ? stored.filter((id) => typeof id === "string") : [];
}

/**
 * Carries the call out, unless this browser has done so: windows that show the same conversation all
 * get the call at the same moment, and a reload may bring it again. A call that fails, or whose page is
 * closed in the middle, is still to be carried out.
 */
export function handleToolCallOnce(
  storageKey: string,
  toolCallId: string,
  handle: () => void | Promise<void>,
): Promise<void> {
  return runInTurn(`${storageKey}:${toolCallId}`, async () => {
    if (readHandled(storageKey).includes(toolCallId)) return;
    await handle();
    await runInTurn(storageKey, async () => {
      const handled = [...readHandled(storageKey), toolCallId];
      writeBrowserStorage("localStorage", storageKey, JSON.stringify(handled));
      await new Promise((resolve) => setTimeout(resolve, STORAGE_DELAY_MS));
    });
  });
}
