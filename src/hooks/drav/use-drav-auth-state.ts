/*
 * Reads the sign-in state through the bridge as one cached query, shared by components and plain
 * observers, and derives from it the connection to ask with. Without a bridge the query stays
 * disabled.
 */
import { queryOptions, useQuery } from "@tanstack/react-query";
import type { DravAuthState } from "#/api/drav/drav-records.ts";
import { getDravBridge, requireDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

export const getDravAuthStateQuery = () =>
  queryOptions({
    ...QUIET_QUERY_OPTIONS,
    queryKey: DRAV_QUERY_KEYS.authState,
    queryFn: () => requireDravBridge().getAuthState(),
    enabled: getDravBridge() !== null,
    staleTime: 60_000,
  });

export const useDravAuthState = () => useQuery(getDravAuthStateQuery());

/** The connection that the provider is asked with; null while nobody is signed in. */
export function getUsableConnectionId(authState: DravAuthState | undefined): string | null {
  // An expired connection counts as none, even while it is still the active one.
  const active = authState?.active;
  return active && !active.isExpired ? active.id : null;
}
