/*
 * Lists the sandbox sizes through the bridge; with an infinite stale time, a cached answer is not
 * fetched again merely because of its age.
 */
import { useQuery } from "@tanstack/react-query";
import { getDravBridge, requireDravBridge } from "#/api/drav/get-drav-bridge.ts";
import { DRAV_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** The same for every team. */
export function useDravSandboxSizes() {
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: DRAV_QUERY_KEYS.sandboxSizes,
    queryFn: () => requireDravBridge().listSandboxSizes(),
    enabled: getDravBridge() !== null,
    staleTime: Infinity,
  });
}
