import { getActiveBackend } from "./active-backend-store.ts";
import type { ActiveBackend } from "./backend.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";

export function isActiveEnvironment(expected: ActiveBackend): boolean {
  const { backend, orgId } = getActiveBackend();
  return (
    backend.id === expected.backend.id &&
    backend.connectionRevision === expected.backend.connectionRevision &&
    orgId === expected.orgId
  );
}

/**
 * Keeps an operation of several steps on one backend: note `getActiveBackend()` before the first
 * wait, and call this with it before each later step that writes.
 */
export function assertActiveEnvironment(expected: ActiveBackend): void {
  if (isActiveEnvironment(expected)) return;
  throw new Error(i18n.t(I18nKey.CONVERSATION$START_ENVIRONMENT_CHANGED));
}
