import { isHostingBackend } from "#/api/agent-server-config.ts";
import { getActiveBackendSnapshot } from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import type { BackendOperations } from "#/contexts/backend-operations.ts";

/** A managed agent that the page reaches through its own origin. */
function isLiveDravGuest({ host, dravSessionId }: Backend): boolean {
  if (!dravSessionId || !URL.canParse(host)) return false;
  return new URL(host).pathname.startsWith("/drav/sessions/");
}

/**
 * Keeps how to reach the agent server that serves the page, in its one entry. The tab then works
 * with that server, unless it works with a managed agent that only needed the server's key.
 */
export function storeHostingBackend(
  fields: Omit<Backend, "id">,
  { addBackend, updateBackend, setActive }: BackendOperations,
): void {
  const { backends, active } = getActiveBackendSnapshot();
  const hosting = [active.backend, ...backends].find(isHostingBackend);
  if (hosting) updateBackend(hosting.id, fields);
  const { id } = hosting ?? addBackend(fields);
  if (isLiveDravGuest(active.backend)) setActive(active.backend.id, active.orgId);
  else setActive(id);
}
