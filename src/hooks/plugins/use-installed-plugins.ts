import { connect } from "#/api/connect.ts";
import { PluginsService } from "#/api/plugins/plugins-service.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { PLUGIN_LIST_OPTIONS } from "./plugin-list-options.ts";

/** The plugins of the active backend that its new conversations get while they are enabled. */
export const useInstalledPlugins = () =>
  useBackendList(
    PLUGINS_QUERY_KEYS.installed,
    (environment) => connect(environment, PluginsService).listInstalledPlugins(),
    PLUGIN_LIST_OPTIONS,
  );
