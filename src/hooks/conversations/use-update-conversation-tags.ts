import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { undoTagChange } from "#/utils/conversations/conversation-tag-patch.ts";
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";
import { useConversationChange } from "./use-conversation-change.ts";

type TagEdit = {
  conversationId: string;
  /** Gets the tags as they are on the server, which may have others than the page has read. */
  edit: (current: ConversationTags) => ConversationTags;
};

export const undoTags = (
  now: AppConversation,
  before: AppConversation,
  after: AppConversation,
): AppConversation => ({ ...now, tags: undoTagChange(now.tags, before.tags, after.tags) });

/** For conversations of an agent server. */
export function useUpdateConversationTags() {
  return useConversationChange<TagEdit>({
    send: ({ conversationId, edit }) =>
      AgentServerConversationService.updateConversationTags(conversationId, edit),
    apply: (conversation, { edit }) => ({ ...conversation, tags: edit(conversation.tags ?? {}) }),
    undo: undoTags,
  });
}
