import { useMutation, useQueryClient } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { MarketplacesService } from "#/api/marketplaces-service.ts";
import type { TestedMcpServer } from "#/api/mcp/test-mcp-server.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { MARKETPLACES_QUERY_KEYS, SUPER_ADMIN_SETUP_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { seedMcpServerHealth } from "#/stores/mcp-health-store.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { isGitProviderMcpServer } from "#/utils/extensions/is-git-provider-mcp-server.ts";
import { isStoredAs } from "#/utils/extensions/is-stored-as.ts";
import {
  allocateMcpSettingsKey,
  type InstalledMcpServer,
  toCanonicalMcpServer,
} from "#/utils/extensions/mcp-config.ts";
import { notifySuperAdminSetupStep } from "#/utils/setup-guide/setup-step-event.ts";
import { useRefreshMcpServers } from "./use-refresh-mcp-servers.ts";

/** The entry of a marketplace. */
export type MarketplaceTarget = { marketplace: string; name: string };

/**
 * Adds a server to the settings of the backend where it was tested; that does it itself where the
 * server is from one of its marketplaces. Callers show a failure themselves.
 */
export function useAddMcpServer(target?: MarketplaceTarget) {
  const queryClient = useQueryClient();
  const refreshServers = useRefreshMcpServers();
  return useMutation({
    async mutationFn({ server, environment }: TestedMcpServer): Promise<InstalledMcpServer> {
      const settings = connect(environment, SettingsService);
      const { mcp_config } = await settings.readSettings();
      const key = allocateMcpSettingsKey(mcp_config, server.name, server.type);
      const entry = toCanonicalMcpServer(server);
      try {
        if (target) {
          await connect(environment, MarketplacesService).installEntry(target.marketplace, {
            kind: "mcp",
            name: target.name,
            settings_key: key,
            mcp_server: entry,
          });
        } else await settings.createMcpServer(key, entry);
      } catch (error) {
        if (!isSdkHttpStatusError(error, 409)) throw error;
        // The key was free just now: an earlier try has taken it, and only its answer got lost.
        const { mcp_config: saved } = await settings.readSettings();
        if (!isStoredAs(entry, saved[key])) throw error;
      }
      return { ...server, id: key, name: key };
    },
    async onSuccess(saved, { server, response, environment }) {
      seedMcpServerHealth({ server: saved, response, environment });
      await Promise.all([
        refreshServers(),
        queryClient.invalidateQueries({ queryKey: SUPER_ADMIN_SETUP_QUERY_KEYS.all }),
        // They tell what is installed, wherever it comes from.
        queryClient.invalidateQueries({ queryKey: MARKETPLACES_QUERY_KEYS.all }),
      ]);
      notifySuperAdminSetupStep("add-integration");
      if (isGitProviderMcpServer(server.name)) notifySuperAdminSetupStep("connect-git");
    },
    meta: { disableToast: true },
  });
}
