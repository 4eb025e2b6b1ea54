/*
 * Fetches the saved folders and parents of the active backend and keeps them fresh for a minute.
 * The query stays off for backends without host folders or with an empty host, so callers can use
 * the hook without checking first.
 */
import { UnsupportedAgentServerVersionError } from "@velquin/agent-server-client";
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { WorkspacesService } from "#/api/workspaces-service/workspaces-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { LOCAL_WORKSPACES_QUERY_KEYS } from "#/hooks/query-keys.ts";

const MAX_RETRIES = 3;

/** The folders that the user has saved on the active backend, where that works in folders at all. */
export function useWorkspaces({ enabled = true } = {}) {
  const active = useActiveBackend();
  const { backend, orgId } = active;
  return useQuery({
    queryKey: LOCAL_WORKSPACES_QUERY_KEYS.list(backend.id, orgId, backend.connectionRevision ?? 0),
    queryFn: () => connect(active, WorkspacesService).listWorkspaces(),
    enabled: enabled && offers(backend, "hostFolders") && backend.host !== "",
    staleTime: 60_000,
    // The count starts at 0, so failures 0, 1 and 2 are tried again, which makes four requests at
    // most. A server of the wrong version gives up at once, as asking again would not change it.
    retry: (failures, error) =>
      failures < MAX_RETRIES && !(error instanceof UnsupportedAgentServerVersionError),
    meta: { disableToast: true },
  });
}
