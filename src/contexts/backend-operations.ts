/*
 * Switches, adds, changes and removes backends, and clears what was learnt over a connection that
 * no longer holds. The order within an operation matters, because the store names another active
 * backend once it is written. `setActive` and `addBackend` know the next backend and reset
 * telemetry before they switch; `updateBackend` and `removeBackend` remember the active one and
 * check after the change whether its connection still stands. Changes to the list go through
 * `changeBackends`, which also drops outdated query data.
 */
import type { QueryClient } from "@tanstack/react-query";
import { clearCachedAgentServerInfo } from "#/api/agent-server-compatibility/agent-server-info.ts";
import { resetBackendHealth } from "#/api/backend-registry/health-store.ts";
import {
  areBackendsStored,
  computeSnapshot,
  getActiveBackend,
  getActiveBackendSelection,
  getRegisteredBackends,
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displayWarningToast } from "#/utils/toasts.tsx";
import { randomUUID } from "#/utils/data/random-uuid.ts";

/** What analytics knows about the user of a cloud. Null makes it forget. */
export type CloudTelemetry = {
  setTelemetryCloudContext: (context: null) => void;
  setTelemetryIdentity: (userId: null) => void;
};

export type BackendOperations = {
  setActive: (backendId: string, orgId?: string | null) => void;
  /** Registers the backend and makes it the tab's own. */
  addBackend: (fields: Omit<Backend, "id">) => Backend;
  updateBackend: (backendId: string, patch: Partial<Backend>) => void;
  removeBackend: (backendId: string) => void;
};

function hasSameConnection(one: Backend, other: Backend): boolean {
  return one.host === other.host && one.apiKey === other.apiKey;
}

/** A change also brings what other tabs did to the list, perhaps to this tab's own backend. */
function isStillConnected(previous: Backend): boolean {
  const { backend } = getActiveBackend();
  return backend.id === previous.id && hasSameConnection(backend, previous);
}

function findBackend(backendId: string): Backend | undefined {
  return getRegisteredBackends().find(({ id }) => id === backendId);
}

function withPatch(backend: Backend, patch: Partial<Backend>): Backend {
  const { connectionRevision } = backend;
  // The stored revision comes last, so a patch cannot set it. With no revision yet, a patch of the
  // same key and revision 7 leaves it undefined, while a new key makes it 1.
  const patched = { ...backend, ...patch, connectionRevision };
  if (hasSameConnection(backend, patched)) return patched;
  return { ...patched, connectionRevision: (connectionRevision ?? 0) + 1 };
}

export function createBackendOperations(
  queryClient: QueryClient,
  telemetry: CloudTelemetry,
): BackendOperations {
  function forgetCloudUser(): void {
    telemetry.setTelemetryCloudContext(null);
    telemetry.setTelemetryIdentity(null);
  }

  /** What happens on the next backend must not be counted for the cloud user of the last one. */
  function resetTelemetryOnSwitch(next: Backend): void {
    // Has to run before the selection changes, since it compares `next` with the backend still
    // active. Cloud A to cloud B forgets context and identity; A to another organization of A, or
    // to a backend without accounts, forgets the context alone.
    const { backend } = getActiveBackend();
    if (offers(next, "accounts") && next.id !== backend.id) forgetCloudUser();
    else if (offers(backend, "accounts")) telemetry.setTelemetryCloudContext(null);
  }

  /** Everything that the page has learnt from the server behind it. */
  function refreshAfterSwitch(): void {
    clearCachedAgentServerInfo();
    void queryClient.invalidateQueries({ queryKey: QUERY_KEYS.WEB_CLIENT_CONFIG });
  }

  /** What was read over an old address or key of a backend must not be shown for the new one. */
  function changeBackends(change: (backends: Backend[]) => Backend[]): void {
    // Taken before the write, to compare the revisions afterwards. The store gets a function and
    // not a finished list, so that the change can be applied to what other tabs have done in the
    // meantime.
    const before = getRegisteredBackends();
    setRegisteredBackends(change);
    if (!areBackendsStored()) displayWarningToast(i18n.t(I18nKey.BACKEND$CHANGE_NOT_STORED));
    const isReconnected = (backend: Backend) =>
      findBackend(backend.id)?.connectionRevision !== backend.connectionRevision;
    const outdated: unknown[] = before.filter(isReconnected).map(({ id }) => id);
    queryClient.removeQueries({
      // The id may stand at any place in a key, as in `["settings", "personal", id, null]`.
      predicate: ({ queryKey }) => queryKey.some((part) => outdated.includes(part)),
    });
  }

  return {
    setActive(backendId, orgId = null) {
      const current = getActiveBackendSelection();
      // Choosing the same backend and organization again has no effect: no telemetry is reset and
      // nothing is fetched anew.
      if (current?.backendId === backendId && current.orgId === orgId) return;
      const selection = { backendId, orgId };
      // Resolves the selection to its backend without storing it yet, as the comparison needs the
      // old one to be still active.
      resetTelemetryOnSwitch(computeSnapshot(getRegisteredBackends(), selection).active.backend);
      setActiveBackendSelection(selection);
      refreshAfterSwitch();
    },

    addBackend(fields) {
      // The new id comes after the spread, so an id that slipped in with the fields cannot win.
      const backend = { ...fields, id: randomUUID() };
      resetTelemetryOnSwitch(backend);
      changeBackends((backends) => [...backends, backend]);
      // Follows the change to the list, because the selection names the backend just by its id.
      setActiveBackendSelection({ backendId: backend.id, orgId: null });
      refreshAfterSwitch();
      return backend;
    },

    updateBackend(backendId, patch) {
      // Read before the change; afterwards `isStillConnected` would compare the new state with
      // itself.
      const { backend: active } = getActiveBackend();
      const before = findBackend(backendId);
      changeBackends((backends) =>
        backends.map((backend) => (backend.id === backendId ? withPatch(backend, patch) : backend)),
      );
      const after = findBackend(backendId);
      // Either can be missing, as another tab may have added or removed the backend since this tab
      // last read the list.
      if (before && after && !hasSameConnection(before, after)) resetBackendHealth(backendId);
      // A rename ends here, and so does a change to another backend, unless the write brought in a
      // new address or key for the active one.
      if (isStillConnected(active)) return;
      if (offers(active, "accounts")) forgetCloudUser();
      refreshAfterSwitch();
    },

    removeBackend(backendId) {
      const { backend: active } = getActiveBackend();
      // Has to be read before the filter below, after which the backend can no longer be found.
      const sessionId = findBackend(backendId)?.dravSessionId;
      changeBackends((backends) => backends.filter(({ id }) => id !== backendId));
      // The backend is gone either way; a tunnel that stays open ends with the window.
      if (sessionId)
        getDravBridge()
          ?.closeTunnel(sessionId)
          .catch(() => {});
      resetBackendHealth(backendId);
      // Removing a backend that is not in use keeps the cloud user, while the refresh below
      // follows in either case.
      if (offers(active, "accounts") && !isStillConnected(active)) forgetCloudUser();
      refreshAfterSwitch();
    },
  };
}
