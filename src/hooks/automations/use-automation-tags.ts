/*
 * Loads the tags of the active backend's automations, cached apart for each backend and
 * organisation. The query stays idle unless the caller wants it, the automation interface is there
 * and an endpoint for tags is named; a backend that turns out not to support the endpoint gives
 * null.
 */
import { useQuery } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { AUTOMATION_TAGS_QUERY_KEY } from "#/hooks/query-keys.ts";
import { getAutomationEndpoint, hasAutomationInterface } from "#/manifests/automation-interface.ts";
import { isUnsupportedEndpointError } from "#/utils/automations/is-unsupported-endpoint-error.ts";

/** The tags in use, with how many automations carry each; null where there are none to ask for. */
export function useAutomationTags({ enabled = true } = {}) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: [...AUTOMATION_TAGS_QUERY_KEY, active.backend.id, active.orgId],
    queryFn: () =>
      connect(active, AutomationService)
        .listAutomationTags()
        .catch((error: unknown) => {
          // null is a valid result, so the query succeeds without tags; undefined would count as a
          // failure.
          if (isUnsupportedEndpointError(error)) return null;
          throw error;
        }),
    enabled: enabled && hasAutomationInterface() && getAutomationEndpoint("tags") !== "",
    staleTime: 0,
  });
}
