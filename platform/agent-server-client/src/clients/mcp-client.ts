/*
 * Tests MCP servers and starts OAuth jobs, whose state is then read by job id.
 */
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  McpOAuthStartRequest,
  McpOAuthStartResponse,
  McpOAuthStatus,
  McpTestRequest,
  McpTestResponse,
} from "../records/mcp.ts";

const DEFAULT_STEP_TIMEOUT_SECONDS = 15;

export class MCPClient extends ResourceClient {
  /** Connects, then lists the tools or calls one: the time limit of a step may pass twice. */
  async testServer(request: McpTestRequest) {
    // Two steps plus 5 seconds to spare, but at least a minute: the default of 15 gives 35 and is
    // raised to 60, while 30 gives 65, sent as 65000 milliseconds.
    const seconds = 2 * (request.timeout ?? DEFAULT_STEP_TIMEOUT_SECONDS) + 5;
    return this.http.post<McpTestResponse>("/api/mcp/test", request, {
      timeout: Math.max(60, seconds) * 1000,
    });
  }

  async startOAuth(request: McpOAuthStartRequest) {
    return this.http.post<McpOAuthStartResponse>("/api/mcp/oauth/start", request);
  }

  async getOAuthStatus(jobId: string) {
    return this.http.get<McpOAuthStatus>(path`/api/mcp/oauth/status/${jobId}`);
  }
}
