import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { MarketplacesService } from "#/api/marketplaces-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { MARKETPLACES_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Agents and other pages install and remove things, too: each visit asks anew. */
const OPTIONS = { staleTime: 0, retry: false } as const;

/** The marketplaces of an agent server. Clouds are not asked. */
export function useMarketplaces() {
  const { backend } = useActiveBackend();
  return useBackendList(
    MARKETPLACES_QUERY_KEYS.list,
    (environment) => connect(environment, MarketplacesService).list(),
    { ...OPTIONS, enabled: offers(backend, "plugins") },
  );
}

/** What all of them hold. */
export function useMarketplaceCatalog() {
  const { backend } = useActiveBackend();
  return useBackendList(
    MARKETPLACES_QUERY_KEYS.catalog,
    (environment) => connect(environment, MarketplacesService).getCatalog(),
    { ...OPTIONS, enabled: offers(backend, "plugins") },
  );
}
