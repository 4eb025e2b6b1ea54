/*
 * Asks the active backend and its automation service for their versions in two separate queries
 * and joins the results. Being separate, one can fail while the other still delivers its data.
 * Neither runs by itself when there is no backend.
 */
import { useQuery } from "@tanstack/react-query";
import { AutomationBackendService } from "#/api/automation-service/automation-backend-service.ts";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { BackendVersionService } from "#/api/backend-version-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { RUNNING_VERSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/**
 * One minute, used both for how long an answer counts as fresh and for how long an unused one
 * stays cached.
 */
const RUNNING_VERSIONS_STALE_MS = 60_000;

/** What the active backend and its automations say of themselves. */
export function useRunningVersions() {
  const active = useActiveBackend();
  const { id, kind, host, connectionRevision = 0 } = active.backend;
  // Part of both query keys. Another backend, organisation or connection revision thus gets its
  // own cache entry instead of the previous one's versions. A missing revision counts as 0.
  const source = [id, kind, host, active.orgId, connectionRevision] as const;
  const options = {
    enabled: !isNoBackend(active.backend),
    staleTime: RUNNING_VERSIONS_STALE_MS,
    gcTime: RUNNING_VERSIONS_STALE_MS,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  };
  const backend = useQuery({
    ...options,
    queryKey: RUNNING_VERSIONS_QUERY_KEYS.forBackend(...source),
    queryFn: () => BackendVersionService.getBackendVersions(active),
  });
  const automation = useQuery({
    ...options,
    queryKey: RUNNING_VERSIONS_QUERY_KEYS.forAutomation(...source),
    queryFn: () => AutomationBackendService.getVersionInfo(active),
  });
  return {
    backendVersions: backend.data,
    automationVersions: automation.data,
    isLoading: backend.isLoading || automation.isLoading,
    isFetching: backend.isFetching || automation.isFetching,
    // Asks again even while the answers are fresh. A failed query doesn't reject here, because
    // refetch resolves with the error in its result.
    refetch: () => Promise.all([backend.refetch(), automation.refetch()]),
  };
}
