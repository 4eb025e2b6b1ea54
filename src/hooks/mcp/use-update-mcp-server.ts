import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import type { TestedMcpServer } from "#/api/mcp/test-mcp-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { updateAllAgentProfiles } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { clearMcpServerHealth, seedMcpServerHealth } from "#/stores/mcp-health-store.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { flattenMcpConfig, type InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";
import {
  buildMcpServerPatch,
  buildMcpServerRenamePatch,
  chooseMcpServerKey,
} from "#/utils/extensions/mcp-server-patch.ts";
import { mcpServerRefRenamed } from "#/utils/profiles/agent-profile-changes.ts";
import { useRefreshMcpServers } from "./use-refresh-mcp-servers.ts";

/** What a test has given decides where the server is saved. Without one it is the active backend. */
type McpServerChange = Partial<Omit<TestedMcpServer, "server">> & {
  /** The settings key that it has had. */
  serverId: string;
  /** Or what becomes of the stored one, which another window may have changed meanwhile. */
  server: InstalledMcpServer | ((stored: InstalledMcpServer) => InstalledMcpServer);
};

/** Saves an edited server, under a new name if it has one. Callers show a failure themselves. */
export function useUpdateMcpServer() {
  const queryClient = useQueryClient();
  const refreshServers = useRefreshMcpServers();
  return useMutation({
    async mutationFn(change: McpServerChange): Promise<InstalledMcpServer> {
      const { serverId, response, environment = getActiveBackend() } = change;
      const settings = connect(environment, SettingsService);
      const { mcp_config: config } = await settings.readSettings();
      const stored = getOwn(config, serverId);
      const before = flattenMcpConfig(config).find(({ id }) => id === serverId);
      if (!stored || !before) throw new Error(`MCP server "${serverId}" no longer exists.`);
      const server = typeof change.server === "function" ? change.server(before) : change.server;

      const key = chooseMcpServerKey(config, serverId, server.name);
      if (key === serverId) {
        await settings.patchMcpServer(key, buildMcpServerPatch(stored, server));
      } else if (Object.hasOwn(config, key)) {
        throw new Error(`MCP server "${key}" already exists.`);
      } else {
        await settings.patchMcpConfig(buildMcpServerRenamePatch(serverId, key, stored, server));
        const renamed = mcpServerRefRenamed(serverId, key);
        await updateAllAgentProfiles(queryClient, renamed, { environment });
      }

      const saved = { ...server, id: key, name: key };
      for (const old of [before, saved]) clearMcpServerHealth(old, environment);
      if (response) seedMcpServerHealth({ server: saved, response, environment });
      return saved;
    },
    onSuccess: refreshServers,
    meta: { disableToast: true },
  });
}
