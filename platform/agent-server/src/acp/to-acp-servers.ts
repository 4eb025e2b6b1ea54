/*
 * Turns stored MCP servers into the list that an ACP agent is given, with records as name and
 * value pairs. Entries that don't parse are left out without an error.
 */
import type { McpCapabilities, McpServer } from "@agentclientprotocol/sdk";
import type { McpServers } from "../mcp/keep-mcp-servers.ts";
import { McpServerSetup } from "../mcp/mcp-server-setup.ts";
import { credentialHeaders } from "../mcp/open-transport.ts";

/** The MCP servers of an agent's profile, as far as the agent can connect to such. */
export const toAcpServers = (
  servers: McpServers,
  takes: McpCapabilities | undefined,
): McpServer[] =>
  Object.entries(servers).flatMap(([name, stored]): McpServer[] => {
    const server = McpServerSetup.safeParse(stored).data;
    if (!server) return [];
    if (server.type === "stdio") {
      const { command, args = [], env = {} } = server;
      return [{ name, command, args, env: toPairs(env) }];
    }
    // A stdio server needs no capability; other types are passed on only if the agent has declared
    // them.
    if (!takes?.[server.type]) return [];
    // Credentials are spread last, so they replace a stored header of exactly the same name.
    const headers = toPairs({ ...server.headers, ...credentialHeaders(server.auth) });
    return [{ type: server.type, name, url: server.url, headers }];
  });

const toPairs = (values: Record<string, string>) =>
  Object.entries(values).map(([name, value]) => ({ name, value }));
