/*
 * Lists the marketplace's plugins, with the query enabled only where the backend offers plugins.
 */
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { PluginsMarketplaceService } from "#/api/plugins-marketplace-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { PLUGINS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** The plugins that a conversation can begin with. Clouds offer none. */
export function usePluginsMarketplace() {
  // Needed only for that decision: the request uses the environment that useBackendList passes in,
  // not this backend.
  const { backend } = useActiveBackend();
  return useBackendList(
    PLUGINS_QUERY_KEYS.marketplace,
    (environment) => connect(environment, PluginsMarketplaceService).getPluginsMarketplace(),
    { enabled: offers(backend, "plugins") },
  );
}
