/*
 * Asks the active backend for its home folder and caches the answer under the backend's id, the
 * orgId and the connection revision. An answer never grows stale with time, so a changed key is
 * what leads to a new request.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { HostFoldersService } from "#/api/workspaces-service/host-folders-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { HOST_FOLDER_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Where the agent server's user has his files. */
export function useHostHome() {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  return useQuery({
    queryKey: HOST_FOLDER_QUERY_KEYS.home(backend.id, orgId, backend.connectionRevision ?? 0),
    queryFn: () => connect(active, HostFoldersService).getHome(),
    staleTime: Infinity,
    retry: false,
    meta: { disableToast: true },
  });
}
