/*
 * Compares the integrations that a template requires with what the user has, and splits the
 * missing ones into blocking and optional. An integration counts as connected through a native git
 * connection or through an installed MCP server that matches its known entry.
 */
import { useNativeGitIntegrations } from "#/hooks/cloud/use-native-git-integrations.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { findIntegration } from "#/manifests/find-integration.ts";
import type { SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import { findInstalledEntryMatch } from "#/utils/extensions/match-mcp-server.ts";
import { flattenMcpConfig } from "#/utils/extensions/mcp-config.ts";

export type MissingIntegration = { id: string; name: string; message: string };

/** The integrations that the template uses and the user hasn't connected. */
export function useSetupPrerequisites({ requires }: SetupManifestEntry) {
  const settings = useSettings();
  const integrations = useNativeGitIntegrations();
  // Until the settings arrive an empty config stands in, so the missing list isn't final while
  // isLoading is true.
  const servers = flattenMcpConfig(settings.data?.mcp_config ?? {});
  const missing = Object.entries(requires.integrations).flatMap(([id, { message, required }]) => {
    // An id without a known entry can only be connected natively, and is shown by the id in place
    // of a name.
    const entry = findIntegration(id);
    const isConnected =
      integrations.getNativeIntegration(id)?.isConnected ||
      (entry && findInstalledEntryMatch(entry, servers));
    if (isConnected) return [];
    // An absent `required` counts as required; only an explicit false makes the integration
    // optional.
    return [{ id, name: entry?.name ?? id, message, isRequired: required !== false }];
  });
  return {
    /** Without these it can't be set up. */
    blocking: missing.filter(({ isRequired }) => isRequired),
    /** These can be connected later. */
    optional: missing.filter(({ isRequired }) => !isRequired),
    isLoading: settings.isLoading || integrations.isLoading,
  };
}
