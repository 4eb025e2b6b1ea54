/*
 * Queries the latest app version and treats an answer as fresh for an hour; nothing is fetched
 * unless the caller allows it and a package registry address is set.
 */
import { useQuery } from "@tanstack/react-query";
import { fetchLatestAppVersion } from "#/api/latest-app-version.ts";
import { PACKAGE_REGISTRY_ADDRESS } from "#/constants/distribution.ts";
import { AGENT_TAVREL_VERSION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

const ONE_HOUR_MS = 3_600_000;

export function useLatestAppVersion({ enabled = true }: { enabled?: boolean } = {}) {
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: AGENT_TAVREL_VERSION_QUERY_KEYS.latestVersion,
    // Passing the signal on lets the query library abort a request that is no longer wanted.
    queryFn: ({ signal }) => fetchLatestAppVersion(signal),
    enabled: enabled && PACKAGE_REGISTRY_ADDRESS !== "",
    staleTime: ONE_HOUR_MS,
    refetchOnWindowFocus: false,
  });
}
