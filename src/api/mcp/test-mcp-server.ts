import type { McpTestResponse } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { type InstalledMcpServer, wantsSignIn } from "#/utils/extensions/mcp-config.ts";
import { McpService } from "./mcp-service.ts";

export type TestedMcpServer = {
  /** Ready to be saved: with the tokens of a sign-in. */
  server: InstalledMcpServer;
  response: McpTestResponse;
  /** Where it was tested, and where it belongs. */
  environment: ActiveBackend;
};

/** Tests a server that is to be saved. Where it wants a sign-in, the user signs in. */
export async function testMcpServer(
  server: InstalledMcpServer,
  signal?: AbortSignal,
): Promise<TestedMcpServer> {
  const environment = getActiveBackend();
  const service = connect(environment, McpService);
  if (!wantsSignIn(server)) {
    return { server, response: await service.testServer(server), environment };
  }
  const response = await service.authorizeOAuth(server, { signal });
  const state = response.ok ? response.oauth_state : undefined;
  const signedIn = state ? { ...server, auth: { ...server.auth, state } } : server;
  return { server: signedIn, response, environment };
}
