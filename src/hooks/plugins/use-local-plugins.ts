import { connect } from "#/api/connect.ts";
import { PluginsService } from "#/api/plugins/plugins-service.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { PLUGIN_LIST_OPTIONS } from "./plugin-list-options.ts";

/** The plugins that the user has put into his own folders. */
export const useLocalPlugins = () =>
  useBackendList(
    PLUGINS_QUERY_KEYS.local,
    (environment) => connect(environment, PluginsService).getLocalPlugins(),
    PLUGIN_LIST_OPTIONS,
  );
