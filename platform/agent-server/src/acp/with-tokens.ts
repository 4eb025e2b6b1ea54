import type { McpServers } from "../mcp/keep-mcp-servers.ts";
import { McpServerSetup } from "../mcp/mcp-server-setup.ts";
import type { SignIns } from "../mcp/sign-in/keep-sign-ins.ts";

/**
 * For an agent that connects to the servers itself, and can't renew the user's sign-ins: each with the
 * token of the moment, and what is wrong with the others.
 */
export async function withTokens(servers: McpServers, signIns: SignIns) {
  const problems: string[] = [];
  const entries = Object.entries(servers).map(async ([name, server]) => {
    const setup = McpServerSetup.safeParse(server).data;
    try {
      const value = setup && (await signIns.providerFor(setup)?.token());
      return [[name, value ? { ...server, auth: { strategy: "bearer", value } } : server]];
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error);
      problems.push(`The MCP server "${name}" can't be used. ${reason}`);
      return [];
    }
  });
  const usable: McpServers = Object.fromEntries((await Promise.all(entries)).flat());
  return { servers: usable, problems };
}
