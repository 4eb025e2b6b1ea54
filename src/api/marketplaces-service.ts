/*
 * Lists, changes and refreshes the marketplaces of the active backend, and installs entries from
 * them. Each method opens its own client and passes the request on; only the catalog is reshaped
 * on its way back.
 */
import {
  type AddMarketplaceRequest,
  type InstallMarketplaceEntryRequest,
  type Marketplace,
  type MarketplaceCatalog,
  MarketplacesClient,
  type UpdateMarketplaceRequest,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { defineService } from "./connect.ts";

/** Repositories and folders from which an agent server can install. Clouds have none. */
export const MarketplacesService = defineService(({ backend }) => {
  // A function and not a shared client: the options are worked out anew for each request.
  const openClient = () => new MarketplacesClient(getAgentServerClientOptions(backend));
  return {
    list: (): Promise<Marketplace[]> => openClient().listMarketplaces(),

    /** What all marketplaces hold. Some of it may be unreadable. */
    async getCatalog(): Promise<MarketplaceCatalog> {
      // Partial makes the compiler treat both fields as possibly missing. Callers can loop over
      // either without a check: { entries: [x] } comes back with errors as an empty list.
      const { entries, errors }: Partial<MarketplaceCatalog> = await openClient().getCatalog();
      return { entries: entries ?? [], errors: errors ?? [] };
    },

    add: (request: AddMarketplaceRequest) => openClient().addMarketplace(request),
    update: (name: string, request: UpdateMarketplaceRequest) =>
      openClient().updateMarketplace(name, request),
    remove: (name: string) => openClient().removeMarketplace(name),
    refresh: (name: string) => openClient().refreshMarketplace(name),
    installEntry: (marketplace: string, request: InstallMarketplaceEntryRequest) =>
      openClient().installEntry(marketplace, request),
  };
});
