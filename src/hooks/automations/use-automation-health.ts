import { useQuery } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_HEALTH_QUERY_KEY } from "#/hooks/query-keys.ts";

const WELL_FOR_MS = 30_000;
/** So that a page comes back soon after its backend has. */
const ILL_FOR_MS = 5000;

/** With the status "ok" while automations can be used. Pages about them follow it. */
export function useAutomationHealth({ isFollowed = true } = {}) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: [...AUTOMATION_HEALTH_QUERY_KEY, active.backend.id, active.orgId],
    queryFn: () => connect(active, AutomationService).checkHealth(),
    staleTime: WELL_FOR_MS,
    retry: false,
    refetchInterval: ({ state }) =>
      isFollowed && (state.data?.status === "ok" ? WELL_FOR_MS : ILL_FOR_MS),
  });
}
