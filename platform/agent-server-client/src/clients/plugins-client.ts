/*
 * Installs, switches, refreshes and removes plugins, and lists those that are installed, offered
 * or found in folders. Installing and refreshing get a longer time limit, call by call; the other
 * methods keep the client's own.
 */
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  InstalledPlugin,
  InstalledPlugins,
  InstallPluginRequest,
  LoadPluginsRequest,
  LocalPlugins,
  PluginsMarketplace,
} from "../records/plugin.ts";

/** The server fetches a repository before it answers. */
const FETCH_TIMEOUT_MS = 125_000;

export class PluginsClient extends ResourceClient {
  async listInstalledPlugins() {
    return this.http.get<InstalledPlugins>("/api/plugins/installed");
  }

  async installPlugin(request: InstallPluginRequest) {
    // The limit has to outlast the fetch, or the client would give up on an installation that the
    // server is still working on.
    return this.http.post<InstalledPlugin>("/api/plugins/install", request, {
      timeout: FETCH_TIMEOUT_MS,
    });
  }

  async setPluginEnabled(name: string, enabled: boolean) {
    return this.http.patch<InstalledPlugin>(path`/api/plugins/installed/${name}`, { enabled });
  }

  async uninstallPlugin(name: string): Promise<void> {
    return this.http.delete(path`/api/plugins/installed/${name}`);
  }

  /** Updates the installed copy from its source. */
  async refreshPlugin(name: string) {
    // `undefined` holds the place of the body; without it the options would be sent as the body
    // and the limit lost.
    return this.http.post<InstalledPlugin>(
      path`/api/plugins/installed/${name}/refresh`,
      undefined,
      { timeout: FETCH_TIMEOUT_MS },
    );
  }

  async getPluginsMarketplace() {
    return this.http.get<PluginsMarketplace>("/api/plugins/marketplace");
  }

  /** Those that lie in the folders which the agent reads by itself. */
  async getPlugins(request: LoadPluginsRequest) {
    return this.http.post<LocalPlugins>("/api/plugins", request);
  }
}
