import { createStore } from "zustand/vanilla";
import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { getUserFacingConnectionErrorMessage } from "#/utils/errors/user-facing-error.ts";

const HEALTH_STORAGE_KEY = "velquin-backend-health";

/** A backend that failed this often in a row is left alone. */
const MAX_CONSECUTIVE_FAILURES = 5;
const MAX_ERROR_MESSAGE_LENGTH = 500;

/** How a backend has failed since it last answered. A backend without an entry is well. */
export type BackendHealthEntry = {
  consecutiveFailures: number;
  lastError: string | null;
  /** Milliseconds since 1970. */
  lastFailureAt: number | null;
  disabled: boolean;
};

function isHealthEntry(value: unknown): value is BackendHealthEntry {
  const { consecutiveFailures, lastError, lastFailureAt, disabled } = Object(value) as Partial<
    Record<keyof BackendHealthEntry, unknown>
  >;
  return (
    Number.isInteger(consecutiveFailures) &&
    Number(consecutiveFailures) >= 0 &&
    Number(consecutiveFailures) <= MAX_CONSECUTIVE_FAILURES &&
    (lastError === null || typeof lastError === "string") &&
    (lastFailureAt === null || typeof lastFailureAt === "number") &&
    typeof disabled === "boolean"
  );
}

function readStoredHealth(): ReadonlyMap<string, BackendHealthEntry> {
  const stored = parseStoredJson(readBrowserStorage("localStorage", HEALTH_STORAGE_KEY));
  const health = new Map<string, BackendHealthEntry>();
  for (const [id, entry] of Object.entries(Object(stored) as Record<string, unknown>)) {
    if (id && isHealthEntry(entry)) health.set(id, entry);
  }
  return health;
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
