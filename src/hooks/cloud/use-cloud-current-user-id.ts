import { useQueries } from "@tanstack/react-query";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { cloudCurrentUserOptions } from "./cloud-current-user-options.ts";
import {
  type CloudOrganizationsEntry,
  useAllCloudOrganizations,
} from "./use-all-cloud-organizations.ts";

/** An organisation in which the cloud can be asked who its user is. */
function findOrganization(entry: CloudOrganizationsEntry, active: ActiveBackend) {
  const { backend, orgs, isAuthorizationError } = entry;
  if (isAuthorizationError) return undefined;
  const selected = active.backend.id === backend.id ? active.orgId : null;
  return selected ? orgs.find(({ id }) => id === selected) : orgs[0];
}

/** The user of every cloud that tells, by the backend's id. The id is null while it isn't known. */
export function useCloudCurrentUserId(): Record<
  string,
  { isLoading: boolean; userId: string | null }
> {
  const active = useActiveBackend();
  const targets = Object.values(useAllCloudOrganizations()).flatMap((entry) => {
    const organization = findOrganization(entry, active);
    return organization ? [{ backend: entry.backend, orgId: organization.id }] : [];
  });
  return useQueries({
    queries: targets.map(({ backend, orgId }) => cloudCurrentUserOptions(backend, orgId)),
    combine: (queries) =>
      Object.fromEntries(
        targets.map(({ backend }, index) => {
          const { isLoading = false, data } = queries[index] ?? {};
          return [backend.id, { isLoading, userId: data?.userId ?? null }];
        }),
      ),
  });
}
