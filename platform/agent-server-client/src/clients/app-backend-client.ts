import type { ClientOptions } from "../http/http-client.ts";
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type { AppBackendSession } from "../records/tavrel-extension.ts";

export type AppBackendClientOptions = ClientOptions & {
  /** Whose origin a session's address must have; the caller holds the answer against it. */
  appBackendIngressUrl: string;
};

/** Opens the view that an app's own backend serves. */
export class AppBackendClient extends ResourceClient {
  /** Other windows show the same app: only what this client has opened ends with it. */
  readonly #headers = { "X-App-View-Client": crypto.getRandomValues(new Uint32Array(4)).join("-") };

  constructor(options: AppBackendClientOptions) {
    super(options);
  }

  async createAppBackendSession(name: string, signal?: AbortSignal) {
    return this.http.post<AppBackendSession>(
      path`/api/tavrel-extensions/installed/${name}/backend/session`,
      undefined,
      { signal, headers: this.#headers },
    );
  }

  async revokeAppBackendSession(name: string): Promise<void> {
    return this.http.delete(path`/api/tavrel-extensions/installed/${name}/backend/session`, {
      headers: this.#headers,
    });
  }
}
