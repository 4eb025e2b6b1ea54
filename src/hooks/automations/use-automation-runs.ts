import { useQuery } from "@tanstack/react-query";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { isRecord } from "#/utils/data/is-record.ts";
import { automationRunsQuery, whileRunsAreActive } from "./automation-runs-query.ts";

const REFRESH_INTERVAL_MS = 3000;

/** The runs of one automation, the newest first. */
export function useAutomationRuns(
  automationId: string,
  { limit = 20, offset = 0, enabled = true } = {},
) {
  const active = useActiveBackend();
  const query = automationRunsQuery(active, automationId, { limit, offset });
  return useQuery({
    ...query,
    enabled: enabled && automationId !== "",
    refetchInterval: whileRunsAreActive(REFRESH_INTERVAL_MS),
    // The runs that are shown stay until those are there that the user has asked for in addition.
    placeholderData: (previous, previousQuery) =>
      previousQuery?.queryKey.every(
        (part, index) => isRecord(part) || part === query.queryKey[index],
      )
        ? previous
        : undefined,
  });
}
