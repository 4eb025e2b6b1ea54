/*
 * Fetches the server's catalogue of tools and passes it on inside its `tools` object.
 */
import { ResourceClient } from "../http/resource-client.ts";
import type { ToolCatalogEntry } from "../records/server-info.ts";

export class ToolsClient extends ResourceClient {
  async getCatalog() {
    return this.http.get<{ tools: ToolCatalogEntry[] }>("/api/tools/catalog");
  }
}
