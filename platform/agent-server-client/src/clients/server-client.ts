/*
 * Asks an agent server to describe itself, with one GET over the inherited HTTP client.
 */
import { ResourceClient } from "../http/resource-client.ts";
import type { ServerInfo } from "../records/server-info.ts";

export class ServerClient extends ResourceClient {
  async getServerInfo() {
    return this.http.get<ServerInfo>("/server_info");
  }
}
