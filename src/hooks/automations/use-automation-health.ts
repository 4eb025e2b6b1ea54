import { useQuery } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_HEALTH_QUERY_KEY } from "#/hooks/query-keys.ts";

const WELL_FOR_MS = 30_000;
/** So that a page comes back soon after its backend has. */
const ILL_FOR_MS = 5000;
const LONGEST_PAUSE_MS = 60_000;

type Health = {
  status: string;
  /** Since when the backend has been away; null while it is there. */
  awaySince: number | null;
};

/** It may be starting, or may never come: the longer it is away, the more rarely it is asked. */
const getPause = ({ awaySince }: Health, checkedAt: number): number =>
  awaySince === null
    ? WELL_FOR_MS
    : Math.min(Math.max((checkedAt - awaySince) / 6, ILL_FOR_MS), LONGEST_PAUSE_MS);

/** With the status "ok" while automations can be used. Pages about them follow it. */
export function useAutomationHealth({ isFollowed = true } = {}) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: [...AUTOMATION_HEALTH_QUERY_KEY, active.backend.id, active.orgId],
    queryFn: async ({ client, queryKey }): Promise<Health> => {
      const { status } = await connect(active, AutomationService).checkHealth();
      const before = client.getQueryData<Health>(queryKey);
      return { status, awaySince: status === "ok" ? null : (before?.awaySince ?? Date.now()) };
    },
    // Whoever opens a page wants to know now.
    staleTime: ({ state }) => (state.data?.status === "ok" ? WELL_FOR_MS : ILL_FOR_MS),
    retry: false,
    refetchInterval: ({ state }) =>
      isFollowed && (state.data ? getPause(state.data, state.dataUpdatedAt) : ILL_FOR_MS),
  });
}
