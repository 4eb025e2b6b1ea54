import { type Backend, isNoBackend } from "#/api/backend-registry/backend.ts";

/**
 * Whether a new connection takes the place of the backend that does not answer. One of another kind is
 * added instead: its key and address would be lost, and with the record of a hosted session the way to
 * end that session.
 */
export function isBackendReplaced(
  backend: Backend,
  connection: Pick<Backend, "kind">,
  lockedCloudHost: string | null,
): boolean {
  if (isNoBackend(backend)) return false;
  // Such a page can work with nothing but its cloud.
  return lockedCloudHost !== null || (connection.kind === backend.kind && !backend.dravSessionId);
}
