import { createStore } from "zustand/vanilla";
import {
  type ActiveBackend,
  type Backend,
  type BackendSelection,
  isNoBackend,
  NO_BACKEND,
} from "./backend.ts";
import {
  readStoredBackends,
  rereadStoredBackends,
  writeStoredBackends,
} from "./backend-storage.ts";
import { getBackendHealthEntry } from "./health-store.ts";
import {
  currentLocationSearch,
  readBackendSelectionFromUrl,
  readLockedCloudOrgFromUrl,
  removeOrgFromCurrentUrl,
} from "./selection-links.ts";
import { readStoredActiveBackend, writeStoredActiveBackend } from "./selection-storage.ts";

export type BackendRegistrySnapshot = {
  backends: Backend[];
  /** What the tab has chosen, even when that backend is gone. */
  selection: BackendSelection | null;
  /** What the tab works with. */
  active: ActiveBackend;
};

/** Most of the page speaks the agent server's protocol, so an agent server that works comes first. */
function pickFallbackBackend(backends: Backend[]): Backend {
  const local = backends.filter(({ kind }) => kind === "local");
  return (
    local.find(({ id }) => !getBackendHealthEntry(id)?.disabled) ??
    local[0] ??
    backends[0] ??
    NO_BACKEND
  );
}

export function computeSnapshot(
  backends: Backend[],
  selection: BackendSelection | null,
): BackendRegistrySnapshot {
  const selected = backends.find(({ id }) => id === selection?.backendId);
  const active: ActiveBackend = selected
    ? { backend: selected, orgId: selection?.orgId ?? null }
    : { backend: pickFallbackBackend(backends), orgId: null };
  return { backends, selection, active };
}

function readInitialSelection(backends: Backend[]): BackendSelection | null {
  const search = currentLocationSearch();
  const linked = readBackendSelectionFromUrl(backends, search);
  const handedBack = linked ? null : readLockedCloudOrgFromUrl(backends, search);
  const selection = linked ?? handedBack;
  if (!selection) return readStoredActiveBackend();
  // Stored, so that the tab stays there when it moves on to an address without the parameters.
  writeStoredActiveBackend(selection);
  if (handedBack) removeOrgFromCurrentUrl();
  return selection;
}

const initialBackends = readStoredBackends();
const store = createStore(() =>
  computeSnapshot(initialBackends, readInitialSelection(initialBackends)),
);

/** The same object until something changes. */
export function getActiveBackendSnapshot(): BackendRegistrySnapshot {
  return store.getState();
}

export function subscribeActiveBackend(listener: () => void): () => void {
  return store.subscribe(() => listener());
}

export function getActiveBackend(): ActiveBackend {
  return store.getState().active;
}

export function getRegisteredBackends(): Backend[] {
  return store.getState().backends;
}

export function getActiveBackendSelection(): BackendSelection | null {
  return store.getState().selection;
}

/** The active backend if it is an agent server: no other one stands in while a cloud is active. */
export function getEffectiveLocalBackend(): Backend | null {
  const { backend } = getActiveBackend();
  return backend.kind === "local" && !isNoBackend(backend) ? backend : null;
}

export function setActiveBackendSelection(selection: BackendSelection | null): void {
  writeStoredActiveBackend(selection);
  store.setState(computeSnapshot(getRegisteredBackends(), selection), true);
}

type BackendListChange = (backends: Backend[]) => Backend[];

/** The list as the browser is known to keep it, and what it could not store on top of that. */
let storedBackends = initialBackends;
let unstoredChanges: BackendListChange[] = [];

/**
 * Changes the list as it is now. Other tabs may have changed it since this one read it, and a
 * backend that they added must not vanish with its key.
 */
export function setRegisteredBackends(change: BackendListChange): void {
  unstoredChanges.push(change);
  storedBackends = rereadStoredBackends() ?? storedBackends;
  const backends = unstoredChanges.reduce((list, apply) => apply(list), storedBackends);
  if (writeStoredBackends(backends)) {
    storedBackends = backends;
    unstoredChanges = [];
  }

  const selection = getActiveBackendSelection();
  const isGone = selection !== null && !backends.some(({ id }) => id === selection.backendId);
  if (isGone) writeStoredActiveBackend(null);
  store.setState(computeSnapshot(backends, isGone ? null : selection), true);
}

/** False while the browser has not kept all changes to the list. */
export function areBackendsStored(): boolean {
  return unstoredChanges.length === 0;
}
