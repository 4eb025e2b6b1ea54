/*
 * Adds two groups of named calls to a general HTTP client, which callers can also use directly for
 * other routes. Both groups share the connection settings of the instance.
 */
import { HttpClient } from "../http/http-client.ts";
import { path } from "../http/path.ts";
import type { ServerInfo } from "../records/server-info.ts";
import type {
  TavrelExtensionBackendStatus,
  TavrelExtensionConsent,
} from "../records/tavrel-extension.ts";

/** Reaches any route of the server by its path. */
export class AgentServerClient extends HttpClient {
  /**
   * The arrow functions keep `this` bound to the client; with plain functions it would be this
   * inner object, which has no `get`.
   */
  readonly server = {
    getServerInfo: async () => this.get<ServerInfo>("/server_info"),
  };

  readonly tavrelExtensions = {
    // Without a consent the JSON body holds just `enabled`, since undefined fields are dropped.
    setEnabled: async (name: string, enabled: boolean, consent?: TavrelExtensionConsent) =>
      this.patch<{ name: string; enabled: boolean }>(
        path`/api/tavrel-extensions/installed/${name}`,
        { enabled, consent },
      ),

    getBackendStatus: async (name: string) =>
      this.get<TavrelExtensionBackendStatus>(
        path`/api/tavrel-extensions/installed/${name}/backend`,
      ),

    /** Stops the app's backend. */
    revokeBackendSecrets: async (name: string) =>
      this.delete<TavrelExtensionBackendStatus>(
        path`/api/tavrel-extensions/installed/${name}/backend/secrets`,
      ),
  };
}
