import { type MarketplacePlugin, PluginsClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

export const PluginsMarketplaceService = {
  /** The plugins that the active agent server knows of, installed or not. */
  async getPluginsMarketplace(): Promise<MarketplacePlugin[]> {
    const client = new PluginsClient(getAgentServerClientOptions());
    return (await client.getPluginsMarketplace()).plugins;
  },
};
