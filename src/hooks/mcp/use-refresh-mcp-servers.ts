import { useQueryClient } from "@tanstack/react-query";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useTracking } from "#/hooks/use-tracking.ts";

/** To be called when the settings have other servers than before: shows them, and tells analytics. */
export function useRefreshMcpServers(): () => Promise<void> {
  const queryClient = useQueryClient();
  const { trackMcpConfigUpdated } = useTracking();

  async function report(): Promise<void> {
    const servers = Object.values((await SettingsService.getKnownSettings()).mcp_config);
    const count = (wanted: string) =>
      servers.filter(({ transport }) => transport === wanted).length;
    trackMcpConfigUpdated({ sseServersCount: count("sse"), stdioServersCount: count("stdio") });
  }

  return async () => {
    // Not all of them were written by way of the settings.
    SettingsService.invalidateCache();
    await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
    report().catch(() => {});
  };
}
