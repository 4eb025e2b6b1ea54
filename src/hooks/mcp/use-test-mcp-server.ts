import { useMutation } from "@tanstack/react-query";
import type { McpTestResponse } from "@velquin/agent-server-client";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { McpService } from "#/api/mcp/mcp-service.ts";
import type { InstalledMcpServer } from "#/utils/extensions/mcp-config.ts";

export type TestedMcpServer = {
  /** Ready to be saved: with the tokens of a sign-in. */
  server: InstalledMcpServer;
  response: McpTestResponse;
  /** Where it was tested, and where it belongs. */
  environment: ActiveBackend;
};

export function withSignIn(
  server: InstalledMcpServer,
  response: McpTestResponse | null,
): InstalledMcpServer {
  if (server.type === "stdio" || server.auth?.strategy !== "oauth2") return server;
  if (!response?.ok || !response.oauth_state) return server;
  return { ...server, auth: { ...server.auth, state: response.oauth_state } };
}

/**
 * Tests a server before it is saved. Where it wants a sign-in, the user signs in. A dialog goes on in the
 * `onSuccess` that it hands to `mutate`: that isn't called any more once the dialog is closed.
 */
export function useTestMcpServer() {
  return useMutation({
    async mutationFn(server: InstalledMcpServer): Promise<TestedMcpServer> {
      const environment = getActiveBackend();
      const service = connect(environment, McpService);
      const isSignIn = server.type !== "stdio" && server.auth?.strategy === "oauth2";
      const response = await (isSignIn
        ? service.authorizeOAuth(server)
        : service.testServer(server));
      return { server: withSignIn(server, response), response, environment };
    },
  });
}
