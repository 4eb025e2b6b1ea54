/*
 * Builds the query for the automation capabilities of one deployment. Backend and organisation are
 * part of the key, so the answer of one isn't shown for another after a switch.
 */
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { SETUP_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** What a deployment can do with automations. */
export const automationCapabilitiesQuery = (active: ActiveBackend) => ({
  ...QUIET_QUERY_OPTIONS,
  queryKey: [...SETUP_QUERY_KEYS.capabilities(), active.backend.id, active.orgId],
  queryFn: () => connect(active, AutomationService).getCapabilities(),
});
