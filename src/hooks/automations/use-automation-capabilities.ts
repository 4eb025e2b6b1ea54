import { useQuery } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { SETUP_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** What the active deployment can do with automations. */
export function useAutomationCapabilities({ enabled = true } = {}) {
  const active = useActiveBackend();
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: [...SETUP_QUERY_KEYS.capabilities(), active.backend.id, active.orgId],
    queryFn: () => connect(active, AutomationService).getCapabilities(),
    enabled,
  });
}
