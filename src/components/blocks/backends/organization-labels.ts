import type { Backend } from "#/api/backend-registry/backend.ts";
import type { CloudOrganization } from "#/api/cloud/organization-service.api.ts";

/** By the backend's id, as the hooks of these names tell. */
export type OrganizationsByBackend = Partial<Record<string, { orgs: CloudOrganization[] }>>;
export type CurrentUsersByBackend = Partial<Record<string, { userId: string | null }>>;

/** The organisations of a cloud by the names that the user knows them by; none while nobody knows. */
export function labelOrganizations(
  { id: backendId }: Backend,
  organizations: OrganizationsByBackend,
  currentUsers: CurrentUsersByBackend,
  personalWorkspace: string,
): { id: string; label: string }[] {
  const userId = currentUsers[backendId]?.userId;
  return (organizations[backendId]?.orgs ?? []).map(({ id, name }) => ({
    id,
    label: id === userId ? personalWorkspace : name,
  }));
}

/** Where the key of a cloud leads to. */
export function resolveBackendOrgLabel(
  ...[backend, ...sources]: Parameters<typeof labelOrganizations>
): string | null {
  if (backend.kind !== "cloud") return null;
  const labels = labelOrganizations(backend, ...sources).map(({ label }) => label);
  return labels.join(", ") || null;
}
