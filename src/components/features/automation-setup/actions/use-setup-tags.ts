import { useQueryClient } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import {
  findCachedConversation,
  invalidateConversationQueries,
  patchCachedConversation,
} from "#/hooks/conversations/cached-conversations.ts";
import { unmarkAutomationSetupHandoff } from "#/stores/automation-setup-handoffs.ts";
import type { AutomationDraft } from "#/types/automation.ts";
import {
  buildAutomationDraftTags,
  stripAutomationSetupTags,
} from "#/utils/automations/automation-setup-tags.ts";
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";

export type SetupTags = {
  /** Remembers which draft belongs to the conversation. */
  setDraft: (draft: AutomationDraft) => Promise<void>;
  /** It is a conversation like any other from now on. */
  clear: () => Promise<void>;
};

const NO_CONVERSATION: SetupTags = { setDraft: async () => {}, clear: async () => {} };

/** What is written at the conversation in which an automation is set up, if there is one. */
export function useSetupTags(conversationId: string | null): SetupTags {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  if (!conversationId) return NO_CONVERSATION;
  const id = conversationId;

  async function change(edit: (tags: ConversationTags) => ConversationTags): Promise<void> {
    const current = findCachedConversation(queryClient, id)?.tags ?? {};
    const next = edit(current);
    // Only a conversation needs it, and not before something is saved.
    const { AgentServerConversationService } =
      await import("#/api/conversation-service/agent-server-conversation-service.ts");
    const service = connect(active, AgentServerConversationService);
    const answer = await service.replaceConversationTags(id, current, next);
    patchCachedConversation(queryClient, id, { tags: answer.tags ?? next });
    await invalidateConversationQueries(queryClient, id);
  }

  return {
    setDraft: (draft) =>
      change((tags) => buildAutomationDraftTags(tags, draft.id, draft.materializedAutomationId)),
    clear() {
      unmarkAutomationSetupHandoff(id);
      return change(stripAutomationSetupTags);
    },
  };
}
