/*
 * Reads one file of a plugin from the active backend through a cached query.
 */
import { useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { PluginsService } from "#/api/plugins/plugins-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { PLUGIN_LIST_OPTIONS } from "./plugin-list-options.ts";

/** The text of a plugin's file; null for a binary one. */
export function usePluginFile(folder: string, path: string) {
  const active = useActiveBackend();
  // Backend and organisation are in the key, so equal paths on two backends stay apart. The retry
  // below overrides the spread options.
  return useQuery({
    ...PLUGIN_LIST_OPTIONS,
    queryKey: ["plugin-file-content", folder, path, active.backend.id, active.orgId],
    queryFn: () => connect(active, PluginsService).readFile(folder, path),
    retry: false,
  });
}
