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
  constructor(options: AppBackendClientOptions) {
    super(options);
  }

  async createAppBackendSession(name: string, signal?: AbortSignal) {
    return this.http.post<AppBackendSession>(
      path`/api/tavrel-extensions/installed/${name}/backend/session`,
      undefined,
      { signal },
    );
  }

  async revokeAppBackendSession(name: string): Promise<void> {
    return this.http.delete(path`/api/tavrel-extensions/installed/${name}/backend/session`);
  }
}
