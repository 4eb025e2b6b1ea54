import { replaceSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import type { McpServers } from "../mcp/keep-mcp-servers.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { ConversationRecord } from "./conversation-record.ts";

/** Those that were added to the conversation, with their credentials. */
export function addedMcpServers(
  { mcpServers = {} }: ConversationRecord,
  { secrets }: ConversationContext,
): McpServers {
  const used = Object.entries(mcpServers).filter(([, { enabled }]) => enabled !== false);
  return replaceSecrets(Object.fromEntries(used), (text) => secrets.open(text));
}

/**
 * All that the agent of a conversation may use. Those that it began with are looked up anew each time,
 * since the user may have changed them or switched them off.
 */
export function mcpServersOf(record: ConversationRecord, context: ConversationContext): McpServers {
  const { info, profile } = record;
  const saved = context.settings.mcpServers(profile?.mcp_server_refs ?? null);
  const known = Object.entries(saved).filter(([name]) =>
    Object.hasOwn(info.agent.mcp_config, name),
  );
  const own = replaceSecrets(Object.fromEntries(known), (text) => context.secrets.open(text));
  return { ...own, ...addedMcpServers(record, context) };
}
