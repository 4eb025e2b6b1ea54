import { useMutation, useMutationState, useQueryClient } from "@tanstack/react-query";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import {
  type ConversationDeletionScope,
  createConversationDeletionScope,
} from "#/api/conversation-service/delete-conversation.ts";
import { refreshConversationLists } from "./refresh-conversation-lists.ts";
import { CONVERSATION_QUERY_KEYS, PROJECTS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { removeCachedConversation } from "./cached-conversations.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import { clearConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

type Deletion = {
  conversationId: string;
  deletionScope?: ConversationDeletionScope;
  /** The server can't read the conversation. */
  broken?: boolean;
};

async function deleteConversation({ conversationId, deletionScope, broken }: Deletion) {
  const scope = deletionScope ?? createConversationDeletionScope();
  try {
    await AgentServerConversationService.deleteConversation(
      conversationId,
      scope,
      broken ? { broken } : undefined,
    );
  } catch (error) {
    // Somebody else was faster.
    if (getHttpStatus(error) !== 404) throw error;
  }
  const key = sessionActivityKey(scope.backend.id, scope.orgId, conversationId);
  useSessionActivityStore.getState().remove(key);
  clearConversationState(conversationId);
}

/** Browsers refuse requests when thousands wait, and a server has others to answer, too. */
const DELETED_AT_ONCE = 10;

/**
 * Deletes many, and goes on when one can't be deleted. Gives the ids of those that are gone. Whoever
 * shows lists refreshes them afterwards.
 */
export async function deleteConversations(
  deletions: readonly Deletion[],
  onProgress: (doneCount: number) => void,
  deleteOne = deleteConversation,
): Promise<Set<string>> {
  const deletedIds = new Set<string>();
  const waiting = deletions.values();
  let doneCount = 0;
  async function work(): Promise<void> {
    // All workers take from the same row.
    for (const deletion of waiting) {
      try {
        await deleteOne(deletion);
        deletedIds.add(deletion.conversationId);
      } catch {
        // The caller tells how many are left.
      }
      onProgress(++doneCount);
    }
  }
  await Promise.all(Array.from({ length: DELETED_AT_ONCE }, work));
  return deletedIds;
}

const MUTATION_KEY = ["delete-conversation"];

/** No list shows them any more, whatever a slow server still says. One that can't be deleted is back at once. */
export const useIdsBeingDeleted = (): string[] =>
  useMutationState({
    filters: { mutationKey: MUTATION_KEY, status: "pending" },
    select: ({ state }) => (state.variables as Deletion).conversationId,
  });

export function useDeleteConversation() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: MUTATION_KEY,
    mutationFn: deleteConversation,
    onSuccess: (_answer, { conversationId }) =>
      removeCachedConversation(queryClient, conversationId),
    onSettled(_answer, _error, { conversationId }) {
      refreshConversationLists(queryClient);
      // It may have been one of a project, or its coordinator.
      void queryClient.invalidateQueries({ queryKey: PROJECTS_QUERY_KEYS.all });
      // Its own screen is about to close, and needn't hear of it.
      const queryKey = CONVERSATION_QUERY_KEYS.detailsOf(conversationId);
      void queryClient.invalidateQueries({ queryKey, refetchType: "none" });
    },
  });
}
