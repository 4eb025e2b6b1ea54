/*
 * Reads the git accounts for the active backend and organisation, provided that the caller enables
 * it and the backend offers integrations. The organisation is part of the key, so switching it
 * starts a separate cache entry.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { listCloudGitProviders } from "#/api/cloud/git-providers-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** The accounts with git hosts. Only clouds with `isOauthV2LoginEnabled` can list them. */
export function useCloudGitProviders({ enabled }: { enabled: boolean }) {
  const { backend, orgId } = useActiveBackend();
  // An answer counts as fresh for 60,000 ms, one minute.
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["cloud-git-providers", backend.id, orgId, backend.connectionRevision ?? 0],
    queryFn: listCloudGitProviders,
    enabled: enabled && offers(backend, "integrations"),
    staleTime: 60_000,
  });
}
