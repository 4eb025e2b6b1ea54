import { useQuery } from "@tanstack/react-query";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { automationRunsQuery, whileRunsAreActive } from "./automation-runs-query.ts";

const REFRESH_INTERVAL_MS = 3000;

/** The runs of one automation, the newest first. */
export function useAutomationRuns(
  automationId: string,
  { limit = 20, offset = 0, enabled = true } = {},
) {
  const active = useActiveBackend();
  return useQuery({
    ...automationRunsQuery(active, automationId, { limit, offset }),
    enabled: enabled && automationId !== "",
    refetchInterval: whileRunsAreActive(REFRESH_INTERVAL_MS),
  });
}
