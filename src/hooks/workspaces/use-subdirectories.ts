/*
 * Keeps the query for the folders in a path apart from the hook that runs it, so that one set of
 * options and one cache key serve both a single folder here and a whole list of saved parents in
 * useQueries.
 */
import { queryOptions, skipToken, useQuery } from "@tanstack/react-query";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { HostFoldersService } from "#/api/workspaces-service/host-folders-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { HOST_FOLDER_QUERY_KEYS } from "#/hooks/query-keys.ts";

/**
 * A null path gives skipToken in place of a function: nothing is fetched, and the query stays
 * pending until a path comes.
 */
export function getSubdirectoriesQuery(active: ActiveBackend, path: string | null) {
  const { backend, orgId } = active;
  return queryOptions({
    queryKey: HOST_FOLDER_QUERY_KEYS.subdirectories(
      path,
      backend.id,
      orgId,
      backend.connectionRevision ?? 0,
    ),
    queryFn:
      path === null
        ? skipToken
        : () => connect(active, HostFoldersService).searchAllSubdirectories(path),
    retry: false,
    meta: { disableToast: true },
  });
}

/** The folders in a folder of the agent server's machine. */
export function useSubdirectories(path: string | null) {
  return useQuery(getSubdirectoriesQuery(useActiveBackend(), path));
}
