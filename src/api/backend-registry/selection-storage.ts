import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import type { BackendSelection } from "./backend.ts";

const ACTIVE_BACKEND_STORAGE_KEY = "velquin-active-backend";

/** The session's copy keeps a tab on its own backend; a new tab starts from the other, the last choice in any tab. */
const STORAGE_AREAS = ["sessionStorage", "localStorage"] as const;

function parseBackendSelection(text: string | null): BackendSelection | null {
  const { backendId, orgId } = Object(parseStoredJson(text)) as Record<string, unknown>;
  if (typeof backendId !== "string") return null;
  return { backendId, orgId: (typeof orgId === "string" && orgId) || null };
}

export function readStoredActiveBackend(): BackendSelection | null {
  for (const area of STORAGE_AREAS) {
    const selection = parseBackendSelection(readBrowserStorage(area, ACTIVE_BACKEND_STORAGE_KEY));
    if (selection) return selection;
  }
  return null;
}

export function writeStoredActiveBackend(selection: BackendSelection | null): void {
  const text =
    selection && JSON.stringify({ backendId: selection.backendId, orgId: selection.orgId });
  for (const area of STORAGE_AREAS) writeBrowserStorage(area, ACTIVE_BACKEND_STORAGE_KEY, text);
}
