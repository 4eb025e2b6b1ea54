import { type QueryKey, useQuery } from "@tanstack/react-query";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";

type BackendListOptions = {
  enabled?: boolean;
  retry?: false | ((failureCount: number, error: Error) => boolean);
  staleTime?: number;
  refetchOnWindowFocus?: boolean;
};

/**
 * A list that the active backend keeps for its active organisation. It is to be read there and nowhere
 * else: a refresh can begin just when the user switches. Callers report failures.
 */
export function useBackendList<List>(
  key: QueryKey,
  readList: (environment: ActiveBackend) => Promise<List>,
  options: BackendListOptions = {},
) {
  const active = useActiveBackend();
  return useQuery({
    ...CONFIG_CACHE_OPTIONS,
    ...options,
    queryKey: [...key, active.backend.id, active.orgId],
    queryFn: () => readList(active),
    meta: { disableToast: true },
  });
}
