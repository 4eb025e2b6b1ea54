import { ConversationClient, type ReactionEvent } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";

/** What the user thinks of a message, without words. Clouds don't offer it. */
export const ReactionService = {
  async react(
    conversationId: string,
    emoji: string,
    targetEventId: string,
    removed: boolean,
  ): Promise<ReactionEvent> {
    const client = new ConversationClient(getAgentServerClientOptions());
    return client.react(conversationId, emoji, { targetEventId, removed });
  },
};
