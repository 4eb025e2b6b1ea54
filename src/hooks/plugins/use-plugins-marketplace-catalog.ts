import { connect } from "#/api/connect.ts";
import { PluginsService } from "#/api/plugins/plugins-service.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { PLUGIN_LIST_OPTIONS } from "./plugin-list-options.ts";

/** The plugins that the active backend knows of, and whether it has switched them off. */
export const usePluginsMarketplaceCatalog = () =>
  useBackendList(
    PLUGINS_QUERY_KEYS.marketplace,
    (environment) => connect(environment, PluginsService).getCatalog(),
    PLUGIN_LIST_OPTIONS,
  );
