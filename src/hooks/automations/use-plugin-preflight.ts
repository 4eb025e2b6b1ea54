import { useQuery } from "@tanstack/react-query";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { PluginSource } from "#/types/automation.ts";
import { readPluginPreflight } from "#/utils/extensions/read-plugin-preflight.ts";

/** What a plugin says of the program that it brings. Without an answer it can still be installed. */
export function usePluginPreflight({ source, ref, repo_path }: PluginSource) {
  const active = useActiveBackend();
  return useQuery({
    queryKey: ["plugin-preflight", source, ref, repo_path, active.backend.id, active.orgId],
    queryFn: async () =>
      readPluginPreflight(
        await connect(active, AutomationService).pluginSpecPreflight({ source, ref, repo_path }),
      ),
    // The user decides on what he has seen.
    staleTime: Infinity,
    gcTime: 0,
    retry: false,
    meta: { disableToast: true },
  });
}
