import { ConversationClient, ConversationSortOrder } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";

const TIMEOUT_MS = 10_000;

/** Where the user left off on the agent server at this address. Whoever finds nothing begins anew. */
export async function fetchLatestDravConversationId(host: string): Promise<string | null> {
  const options = getAgentServerClientOptions({ host, sessionApiKey: "", timeout: TIMEOUT_MS });
  try {
    const { items } = await new ConversationClient(options).searchConversations({
      limit: 1,
      sort_order: ConversationSortOrder.UPDATED_AT_DESC,
    });
    return items[0]?.id ?? null;
  } catch {
    return null;
  }
}
