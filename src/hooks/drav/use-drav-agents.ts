import { useQuery, useQueryClient } from "@tanstack/react-query";
import { fetchDravAgents } from "#/api/drav/fetch-drav-agents.ts";
import { getDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** Sessions pause, wake and start without the page. */
const REFETCH_INTERVAL_MS = 10_000;

/** The agents and sessions of the connection that `getUsableConnectionId` tells. */
export function useDravAgents(
  connectionId: string | null,
  { refetchIntervalMs = REFETCH_INTERVAL_MS } = {},
) {
  const queryClient = useQueryClient();
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: DRAV_QUERY_KEYS.agents(connectionId),
    queryFn: async () => {
      try {
        return await fetchDravAgents();
      } catch (error) {
        // The provider may no longer accept the sign-in.
        void queryClient.invalidateQueries({ queryKey: DRAV_QUERY_KEYS.authState });
        throw error;
      }
    },
    enabled: connectionId !== null && getDravBridge() !== null,
    staleTime: refetchIntervalMs,
    refetchInterval: refetchIntervalMs,
  });
}
