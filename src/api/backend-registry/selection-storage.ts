import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { type BackendSelection, backendSelectionSchema } from "./backend.ts";

const ACTIVE_BACKEND_STORAGE_KEY = "velquin-active-backend";

/** The session's copy keeps a tab on its own backend; a new tab starts from the other, the last choice in any tab. */
const STORAGE_AREAS = ["sessionStorage", "localStorage"] as const;

export function readStoredActiveBackend(): BackendSelection | null {
  for (const area of STORAGE_AREAS) {
    const selection = readStored(area, ACTIVE_BACKEND_STORAGE_KEY, backendSelectionSchema);
    if (selection) return selection;
  }
  return null;
}

export function writeStoredActiveBackend(selection: BackendSelection | null): void {
  const text =
    selection && JSON.stringify({ backendId: selection.backendId, orgId: selection.orgId });
  for (const area of STORAGE_AREAS) writeBrowserStorage(area, ACTIVE_BACKEND_STORAGE_KEY, text);
}
