import * as z from "zod/mini";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

const getStorageKey = (backendId: string) => `velquin-checklist-height:${backendId}`;

export function rememberChecklistHeight(backendId: string, height: number | null): void {
  writeBrowserStorage("localStorage", getStorageKey(backendId), height?.toString() ?? null);
}

/** Keeps the room that the checklist had the last time, so that nothing moves when it arrives. */
export function ChecklistRoom() {
  const { backend } = useActiveBackend();
  const height = readStored("localStorage", getStorageKey(backend.id), z.number());
  return height ? <div style={{ height }} /> : null;
}
