import type { ActiveBackend } from "#/api/backend-registry/backend.ts";

/**
 * Belongs to the key of everything that is read through a git host: the private repositories of one
 * account are never shown in another.
 */
export const getGitQueryScope = ({ backend, orgId }: ActiveBackend) =>
  [backend.id, backend.connectionRevision ?? 0, orgId] as const;
