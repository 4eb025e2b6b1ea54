import { ResourceClient } from "../http/resource-client.ts";

export class VSCodeClient extends ResourceClient {
  /** The editor's address with its token, or null where there is no editor. */
  async getUrl({ baseUrl, workspaceDir }: { baseUrl?: string; workspaceDir?: string } = {}) {
    const { url } = await this.http.get<{ url: string | null }>("/api/vscode/url", {
      params: { base_url: baseUrl, workspace_dir: workspaceDir },
    });
    return url;
  }

  async getStatus() {
    return this.http.get<{ enabled: boolean; running: boolean }>("/api/vscode/status");
  }
}
