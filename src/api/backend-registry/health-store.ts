import * as z from "zod/mini";
import { createStore } from "zustand/vanilla";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { countUpTo, recordOf } from "#/utils/data/tolerant-schemas.ts";
import { getUserFacingConnectionErrorMessage } from "#/utils/errors/user-facing-error.ts";

const HEALTH_STORAGE_KEY = "velquin-backend-health";

/** A backend that failed this often in a row is left alone. */
const MAX_CONSECUTIVE_FAILURES = 5;
const MAX_ERROR_MESSAGE_LENGTH = 500;

const healthEntrySchema = z.object({
  consecutiveFailures: countUpTo(MAX_CONSECUTIVE_FAILURES),
  lastError: z.nullable(z.string()),
  /** Milliseconds since 1970. */
  lastFailureAt: z.nullable(z.number()),
  disabled: z.boolean(),
});

/** How a backend has failed since it last answered. A backend without an entry is well. */
export type BackendHealthEntry = z.infer<typeof healthEntrySchema>;

function readStoredHealth(): ReadonlyMap<string, BackendHealthEntry> {
  // What a newer version of this page added to an entry stays.
  const entrySchema = z.catchall(healthEntrySchema, z.unknown());
  const stored = readStored("localStorage", HEALTH_STORAGE_KEY, recordOf(entrySchema)) ?? {};
  return new Map(Object.entries(stored).filter(([id]) => id));
}

const store = createStore(readStoredHealth);

function commit(health: ReadonlyMap<string, BackendHealthEntry>): void {
  const text = health.size > 0 ? JSON.stringify(Object.fromEntries(health)) : null;
  writeBrowserStorage("localStorage", HEALTH_STORAGE_KEY, text);
  store.setState(health, true);
}

/** The same map until something changes. */
export function getHealthSnapshot(): ReadonlyMap<string, BackendHealthEntry> {
  return store.getState();
}

export function getBackendHealthEntry(backendId: string): BackendHealthEntry | null {
  return store.getState().get(backendId) ?? null;
}

export function subscribeBackendHealth(listener: () => void): () => void {
  return store.subscribe(() => listener());
}

export function recordBackendFailure(backendId: string, error: unknown): void {
  const previous = getBackendHealthEntry(backendId);
  const consecutiveFailures = Math.min(
    (previous?.consecutiveFailures ?? 0) + 1,
    MAX_CONSECUTIVE_FAILURES,
  );
  const message = getUserFacingConnectionErrorMessage(error) ?? "Unknown error";
  const entry: BackendHealthEntry = {
    consecutiveFailures,
    lastError:
      message.length > MAX_ERROR_MESSAGE_LENGTH
        ? `${message.slice(0, MAX_ERROR_MESSAGE_LENGTH)}…`
        : message,
    lastFailureAt: Date.now(),
    disabled: previous?.disabled || consecutiveFailures === MAX_CONSECUTIVE_FAILURES,
  };
  commit(new Map(getHealthSnapshot()).set(backendId, entry));
}

/** The user gave the backend another address or key, or its tunnel stands again. */
export function resetBackendHealth(backendId: string): void {
  if (!getBackendHealthEntry(backendId)) return;
  const health = new Map(getHealthSnapshot());
  health.delete(backendId);
  commit(health);
}

/** Called after every successful request to a backend, so it leaves one that is well alone. */
export function recordBackendSuccess(backendId: string): void {
  resetBackendHealth(backendId);
}
