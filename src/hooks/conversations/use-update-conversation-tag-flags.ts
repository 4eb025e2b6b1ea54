/*
 * Sets or clears flags that are kept among a conversation's tags. The same changes go to the
 * server and into the cached tags.
 */
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { withConversationTagFlags } from "#/utils/conversations/conversation-tag-flags.ts";
import { useConversationChange } from "./use-conversation-change.ts";
import { undoTags } from "./use-update-conversation-tags.ts";

type FlagChange = { conversationId: string; changes: Record<string, boolean> };

/** Pins and archives conversations, or takes that back. */
export function useUpdateConversationTagFlags() {
  return useConversationChange<FlagChange>({
    send: ({ conversationId, changes }) =>
      AgentServerConversationService.updateConversationTagFlags(conversationId, changes),
    // The other tags have to pass through the helper too, because its result replaces the whole
    // tags field.
    apply: (conversation, { changes }) => ({
      ...conversation,
      tags: withConversationTagFlags(conversation.tags, changes),
    }),
    undo: undoTags,
  });
}
