import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend, Backend } from "#/api/backend-registry/backend.ts";

/**
 * The active backend, for what only a cloud has; fails with the message on any other. Send all
 * requests of one task with it, so that the task stays where it began when the user switches.
 */
export function getActiveCloudBackend(message: string): ActiveBackend {
  const active = getActiveBackend();
  if (active.backend.kind !== "cloud") throw new Error(message);
  return active;
}

export function isCloudActive(): boolean {
  return getActiveBackend().backend.kind === "cloud";
}

/** The organisation that the user has selected on the backend. Only the active one has a selection. */
export function activeOrgForBackend({ id }: Backend): string | null {
  const { backend, orgId } = getActiveBackend();
  return backend.id === id ? orgId : null;
}
