import type { McpCapabilities, McpServer } from "@agentclientprotocol/sdk";
import type { McpAuthCredential } from "@velquin/agent-server-client";
import { z } from "zod";
import { credentialHeaders } from "../settings/probe-mcp-server.ts";

export type McpServers = Record<string, Record<string, unknown>>;

const texts = z.record(z.string(), z.string()).default({});
const Server = z.discriminatedUnion("transport", [
  z.object({
    transport: z.literal("stdio"),
    command: z.string(),
    args: z.array(z.string()).default([]),
    env: texts,
  }),
  z.object({
    transport: z.enum(["sse", "http", "streamable-http"]),
    url: z.string(),
    headers: texts,
    auth: z.custom<McpAuthCredential>().optional(),
  }),
]);

/** The MCP servers of an agent's profile, as far as the agent can connect to such. */
export const toAcpServers = (
  servers: McpServers,
  takes: McpCapabilities | undefined,
): McpServer[] =>
  Object.entries(servers).flatMap(([name, stored]): McpServer[] => {
    const server = Server.safeParse(stored).data;
    if (!server) return [];
    if (server.transport === "stdio") {
      const { command, args, env } = server;
      return [{ name, command, args, env: toPairs(env) }];
    }
    const type = server.transport === "sse" ? "sse" : "http";
    if (!takes?.[type]) return [];
    const headers = toPairs({ ...server.headers, ...credentialHeaders(server.auth) });
    return [{ type, name, url: server.url, headers }];
  });

const toPairs = (values: Record<string, string>) =>
  Object.entries(values).map(([name, value]) => ({ name, value }));
