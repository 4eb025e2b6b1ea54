/*
 * Posts a project folder to the server and returns the hook configuration, which may be null or
 * absent.
 */
import { ResourceClient } from "../http/resource-client.ts";
import type { HookConfig } from "../records/hook.ts";

export class HooksClient extends ResourceClient {
  async loadHooks(request: { project_dir: string }) {
    return this.http.post<{ hook_config?: HookConfig | null }>("/api/hooks", request);
  }
}
