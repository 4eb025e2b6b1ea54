import { queryOptions, skipToken } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { getCloudOrganizationMe } from "#/api/cloud/organization-service.api.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/**
 * Who the account of a cloud is in one of its organisations. Whoever needs the user's id, role or
 * permissions there reads them with these options, so that the cloud is asked once. Idle without an
 * organisation.
 */
export function cloudCurrentUserOptions(backend: Backend, orgId: string | null) {
  return queryOptions({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["cloud-current-user", backend.id, orgId, backend.connectionRevision ?? 0],
    queryFn:
      offers(backend, "accounts") && orgId
        ? () => getCloudOrganizationMe(orgId, backend)
        : skipToken,
  });
}
