import { getActiveBackend } from "./backend-registry/active-backend-store.ts";

/** Two reads with the same key asked the same backend, with the same address and key. */
export function getBackendScopeKey({ backend, orgId } = getActiveBackend()): string {
  const { id, host, connectionRevision = 0 } = backend;
  return JSON.stringify([id, host, connectionRevision, orgId]);
}
