import { type QueryKey, useQuery } from "@tanstack/react-query";
import { bindToEnvironment } from "#/api/bind-to-environment.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONFIG_CACHE_OPTIONS } from "#/hooks/query-keys.ts";

type BackendListOptions = { enabled?: boolean; retry?: false };

/** A list that the active backend keeps for its active organisation. Callers report failures. */
export function useBackendList<List>(
  key: QueryKey,
  readList: () => Promise<List>,
  options: BackendListOptions = {},
) {
  const active = useActiveBackend();
  return useQuery({
    ...CONFIG_CACHE_OPTIONS,
    ...options,
    queryKey: [...key, active.backend.id, active.orgId],
    // A refresh can begin just when the user switches: another backend's list must not land here.
    queryFn: () => bindToEnvironment(active)(readList),
    meta: { disableToast: true },
  });
}
