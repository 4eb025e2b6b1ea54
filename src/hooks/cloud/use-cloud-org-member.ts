/*
 * Looks up members of the active organisation, either one by one or as a batch keyed by user id.
 * Both ways build their queries with the same options and thus the same keys, so a member read by
 * one is found in the cache by the other. Another organisation or connection revision means
 * another key.
 */
import { queryOptions, skipToken, useQueries, useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { getCloudOrganizationMember } from "#/api/cloud/organization-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/**
 * Without an organisation, a user id or a backend with accounts, the skip token keeps the query
 * idle, so callers may pass an id that isn't known yet.
 */
function cloudOrgMemberOptions(
  { backend, orgId }: ActiveBackend,
  userId: string | null | undefined,
) {
  return queryOptions({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["cloud-org-member", backend.id, orgId, userId, backend.connectionRevision ?? 0],
    queryFn:
      offers(backend, "accounts") && orgId && userId
        ? () => getCloudOrganizationMember(orgId, userId, backend)
        : skipToken,
  });
}

/** A member of the active organisation. */
export function useCloudOrgMember(userId: string | null | undefined) {
  return useQuery(cloudOrgMemberOptions(useActiveBackend(), userId));
}

export type MemberEmail = { email?: string | null; isLoading: boolean };

/** The addresses of members of the active organisation, by the user's id. */
export function useCloudOrgMemberEmails(
  userIds: string[],
  { enabled = true } = {},
): Record<string, MemberEmail> {
  const active = useActiveBackend();
  // Repeated ids would give several queries the same key: ["a", "b", "a"] becomes two queries and
  // two entries.
  const distinctIds = [...new Set(userIds)];
  return useQueries({
    queries: distinctIds.map((userId) => ({ ...cloudOrgMemberOptions(active, userId), enabled })),
    combine: (queries) =>
      Object.fromEntries(
        distinctIds.map((userId, index) => {
          // The index matches because queries and entries are both mapped from `distinctIds`. The
          // email stays undefined until the member has been read.
          const { isLoading = false, data } = queries[index] ?? {};
          return [userId, { email: data?.email, isLoading }];
        }),
      ),
  });
}
