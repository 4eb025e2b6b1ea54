/*
 * Manages marketplaces, reads their catalog and installs entries from them. The constructor sets
 * one time limit for the whole client, so quick calls such as listing get the long limit as well.
 * Single marketplaces are addressed by name.
 */
import type { ClientOptions } from "../http/http-client.ts";
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  AddMarketplaceRequest,
  InstallMarketplaceEntryRequest,
  Marketplace,
  MarketplaceCatalog,
  UpdateMarketplaceRequest,
} from "../records/marketplace.ts";

/** The server clones a repository before it answers. */
const CLONE_TIMEOUT_MS = 120_000;

export class MarketplacesClient extends ResourceClient {
  constructor(options: ClientOptions) {
    // The limit comes after the spread, so a `timeout` that is present but undefined still gets
    // the default of two minutes. A caller's own number wins, and even 0 is kept, because `??`
    // replaces only null and undefined.
    super({ ...options, timeout: options.timeout ?? CLONE_TIMEOUT_MS });
  }

  async listMarketplaces() {
    return this.http.get<Marketplace[]>("/api/marketplaces");
  }

  async addMarketplace(request: AddMarketplaceRequest) {
    return this.http.post<Marketplace>("/api/marketplaces", request);
  }

  async updateMarketplace(name: string, request: UpdateMarketplaceRequest) {
    return this.http.patch<Marketplace>(path`/api/marketplaces/${name}`, request);
  }

  async removeMarketplace(name: string): Promise<void> {
    return this.http.delete(path`/api/marketplaces/${name}`);
  }

  async refreshMarketplace(name: string) {
    return this.http.post<Marketplace>(path`/api/marketplaces/${name}/refresh`);
  }

  async getCatalog() {
    return this.http.get<MarketplaceCatalog>("/api/marketplaces/catalog");
  }

  async installEntry(marketplace: string, request: InstallMarketplaceEntryRequest): Promise<void> {
    return this.http.post(path`/api/marketplaces/${marketplace}/install`, request);
  }
}
