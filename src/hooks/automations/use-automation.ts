/*
 * Loads a single automation by its id and refreshes it at an interval while a component uses it.
 * automationQuery holds the key, the request and the refresh rules for a given backend;
 * useAutomation applies them to the active one and stays idle for an empty id.
 */
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_DETAIL_QUERY_KEY } from "#/hooks/query-keys.ts";
import { shouldRetryTransientError } from "#/query-client-config.ts";
import { queryOptions, useQuery } from "@tanstack/react-query";
import { AUTOMATION_REFRESH_INTERVAL_MS } from "./use-automations.ts";

/**
 * The five minutes of staleTime spare a request when another component mounts; the refresh
 * interval runs regardless of them.
 */
export const automationQuery = (active: ActiveBackend, id: string) =>
  queryOptions({
    queryKey: [...AUTOMATION_DETAIL_QUERY_KEY, id, active.backend.id, active.orgId],
    queryFn: () => connect(active, AutomationService).getAutomation(id),
    staleTime: 5 * 60_000,
    refetchInterval: AUTOMATION_REFRESH_INTERVAL_MS,
    retry: shouldRetryTransientError,
    // Its page says itself what is wrong.
    meta: { disableToast: true },
  });

export function useAutomation(id: string, { enabled = true } = {}) {
  const active = useActiveBackend();
  return useQuery({ ...automationQuery(active, id), enabled: enabled && id !== "" });
}
