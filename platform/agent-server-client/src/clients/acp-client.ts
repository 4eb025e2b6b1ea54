/*
 * Posts a model discovery request to the server as it stands and hands back the typed answer.
 */
import { ResourceClient } from "../http/resource-client.ts";
import type { AcpDiscoveryAnswer, AcpDiscoveryRequest } from "../records/acp.ts";

export class ACPClient extends ResourceClient {
  async discoverModels(request: AcpDiscoveryRequest) {
    return this.http.post<AcpDiscoveryAnswer>("/api/acp/discover_models", request);
  }
}
