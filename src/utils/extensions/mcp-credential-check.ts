import type { McpTestRequest, McpTestResponse } from "@velquin/agent-server-client";
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import { getOwn } from "#/utils/data/get-own.ts";
import { findCatalogEntryForServer } from "./match-mcp-server.ts";
import type { InstalledMcpServer } from "./mcp-config.ts";

type ToolCall = NonNullable<McpTestRequest["tool_call"]>;

/** Tools that only read, and that refuse a wrong key: some servers list their tools to anybody. */
const CHECKS: Partial<Record<string, ToolCall>> = {
  github: { name: "get_me", arguments: {} },
  linear: { name: "list_teams", arguments: {} },
};

/** What a test calls to see whether the credential holds. Only services of the catalogue have it. */
export const getCredentialCheck = (server: InstalledMcpServer): ToolCall | undefined =>
  getOwn(CHECKS, findCatalogEntryForServer(server, INTEGRATION_CATALOG)?.id);

/** What the check has said; nothing where there was none, or no such tool. */
export function getCheckResult(server: InstalledMcpServer, response: McpTestResponse) {
  const check = getCredentialCheck(server);
  const isCalled = check && response.ok && response.tools.includes(check.name);
  return isCalled ? response.tool_result : undefined;
}
