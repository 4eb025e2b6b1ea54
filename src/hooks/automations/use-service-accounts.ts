/*
 * Finds out whether the user may pick a service account of the organisation, and lists those
 * accounts. useCanRunAsServiceAccount first rules out the backends and workspaces that have none
 * to offer, then consults the capabilities and the cloud configuration; useServiceAccounts sends
 * its request once the answer is yes.
 */
import { skipToken, useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { listCloudServiceAccounts } from "#/api/cloud/organization-service.api.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useCloudIntegrationsConfig } from "#/hooks/cloud/use-cloud-integrations-config.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { supportsAutomationFeature } from "#/utils/automations/automation-capabilities.ts";
import { useAutomationCapabilities } from "./use-automation-capabilities.ts";
import { useAutomationPermissions } from "./use-automation-permissions.ts";

/** Whether the user may have automations run as an account that belongs to the organisation. */
export function useCanRunAsServiceAccount(): boolean {
  const { backend, orgId } = useActiveBackend();
  const { canManage, userId } = useAutomationPermissions();
  // In one's own workspace there is nobody else to run as.
  const isEligible =
    offers(backend, "accounts") && orgId !== null && userId !== null && userId !== orgId;
  const { data: capabilities } = useAutomationCapabilities({ enabled: isEligible });
  const { data: config } = useCloudIntegrationsConfig({ enabled: isEligible });
  // A disabled query can still hand out what its cache holds, so isEligible counts here again.
  // Until the configuration has loaded, the result is false.
  return (
    isEligible &&
    canManage &&
    config?.isServiceAccountsEnabled === true &&
    supportsAutomationFeature(capabilities, "serviceAccountRunAs")
  );
}

/** Idle while the user may not choose one. */
export function useServiceAccounts({ enabled = true } = {}) {
  const { backend, orgId } = useActiveBackend();
  const canChoose = useCanRunAsServiceAccount();
  // With skipToken there is nothing to fetch, even if the caller passes enabled as true.
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["cloud-service-accounts", backend.id, orgId, backend.connectionRevision ?? 0],
    queryFn: canChoose && orgId ? () => listCloudServiceAccounts(orgId, backend) : skipToken,
    enabled,
  });
}
