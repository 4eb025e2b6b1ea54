import { fetchDravAgents } from "#/api/drav/fetch-drav-agents.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useDravProviderQuery } from "./use-drav-provider-query.ts";

/** The agents and sessions of the connection that `getUsableConnectionId` tells. */
export const useDravAgents = (
  connectionId: string | null,
  { refetchIntervalMs }: { refetchIntervalMs?: number } = {},
) =>
  useDravProviderQuery({
    queryKey: DRAV_QUERY_KEYS.agents(connectionId),
    queryFn: fetchDravAgents,
    enabled: connectionId !== null,
    refetchIntervalMs,
  });
