/*
 * Gathers what the active backend already has: its kind, the running MCP servers, the native and
 * built-in integrations and the names of secrets. From this it builds two results, the
 * surroundings that the launch steps are computed from and the availability that sorts the
 * catalogue. Both are usable before loading ends but incomplete, so callers should look at
 * isLoading first.
 */
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBuiltInIntegrationConnections } from "#/hooks/cloud/use-built-in-integration-connections.ts";
import { useNativeGitIntegrations } from "#/hooks/cloud/use-native-git-integrations.ts";
import { useSearchSecrets } from "#/hooks/secrets/use-search-secrets.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { AUTOMATION_ENTRIES } from "#/manifests/automation-catalogue-entries.ts";
import { getAutomationAvailability } from "#/utils/automations/automation-availability.ts";
import { findInstalledEntryMatch } from "#/utils/extensions/match-mcp-server.ts";
import { flattenMcpConfig } from "#/utils/extensions/mcp-config.ts";
import type { LaunchSurroundings } from "./launch-steps.ts";

/** What a ready-made automation finds on the active backend, and which ones fit it. */
export function useLaunchSurroundings() {
  const backendKind = useActiveBackend().backend.kind;
  const { data: settings, isLoading: isLoadingSettings } = useSettings();
  const integrations = useNativeGitIntegrations();
  const { getNativeIntegration, builtInIntegrations, deploymentMode } = integrations;
  const { isSlackConnected, isJiraConnected } = useBuiltInIntegrationConnections(integrations);
  const isSelfHostedCloud = backendKind === "cloud" && deploymentMode === "self_hosted";
  // Secrets are requested for a self-hosted cloud alone, which is why their loading state counts
  // below in that case only.
  const secrets = useSearchSecrets({ enabled: isSelfHostedCloud });

  // Settings that haven't arrived give an empty list. A server drops out just when enabled is
  // exactly false; one without the field counts as enabled.
  const servers = flattenMcpConfig(settings?.mcp_config ?? {}).filter(
    ({ enabled }) => enabled !== false,
  );
  // Either way is enough: a matching server among the enabled ones, or a native integration that
  // is connected.
  const connected = INTEGRATION_CATALOG.filter(
    (entry) =>
      findInstalledEntryMatch(entry, servers) || getNativeIntegration(entry.id)?.isConnected,
  );
  // Slack and Jira are added by id when their built-in connection exists; with neither, the list
  // is empty.
  const surroundings: LaunchSurroundings = {
    backendKind,
    isSelfHostedCloud,
    servers,
    secretNames: secrets.data.map(({ name }) => name),
    getNativeIntegration,
    builtInIntegrations,
    connectedServices: [
      ...(isSlackConnected ? ["slack"] : []),
      ...(isJiraConnected ? ["jira"] : []),
    ],
  };
  return {
    surroundings,
    availability: getAutomationAvailability(
      {
        deploymentMode,
        builtInIntegrations,
        connectedIntegrations: new Set(connected.map(({ id }) => id)),
      },
      AUTOMATION_ENTRIES,
    ),
    // Until then, servers that are installed look as if they were missing.
    isLoading:
      isLoadingSettings || integrations.isLoading || (isSelfHostedCloud && secrets.isLoading),
  };
}
