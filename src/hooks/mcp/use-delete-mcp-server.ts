/*
 * Deletes an MCP server from the settings, then clears its health record and removes its key from
 * the agent profiles. A 404 counts as deleted, while another failure stops the later steps. The
 * servers are refreshed only after all of this has succeeded.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { updateAllAgentProfiles } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { clearMcpServerHealth } from "#/stores/mcp-health-store.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import { mcpServerRefRemoved } from "#/utils/profiles/agent-profile-changes.ts";
import { useRefreshMcpServers } from "./use-refresh-mcp-servers.ts";

/** Takes a server from the settings and from all agents. Callers show a failure themselves. */
export function useDeleteMcpServer() {
  const queryClient = useQueryClient();
  const refreshServers = useRefreshMcpServers();
  return useMutation({
    async mutationFn(server: InstalledMcpServer): Promise<void> {
      // Read once, so that all steps stay on the same backend even if the user switches meanwhile.
      const environment = getActiveBackend();
      try {
        await connect(environment, SettingsService).deleteMcpServer(server.id);
      } catch (error) {
        // It is gone already, maybe by an earlier try whose answer got lost.
        if (!isSdkHttpStatusError(error, 404)) throw error;
      }
      clearMcpServerHealth(server, environment);
      // Also runs after a 404, so repeating a deletion that stopped halfway still cleans up the
      // profiles.
      await updateAllAgentProfiles(queryClient, mcpServerRefRemoved(server.id), { environment });
    },
    onSuccess: refreshServers,
    meta: { disableToast: true },
  });
}
