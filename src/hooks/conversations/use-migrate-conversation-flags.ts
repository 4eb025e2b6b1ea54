import { useEffect, useRef } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useArchivedConversationsStore } from "#/stores/archived-conversations-store.ts";
import { usePinnedConversationsStore } from "#/stores/pinned-conversations-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { ARCHIVED_TAG, PINNED_TAG } from "#/utils/conversations/conversation-tag-flags.ts";
import { useUpdateConversationTagFlags } from "./use-update-conversation-tag-flags.ts";

/**
 * Makes tags of what older versions have pinned and archived in this browser, as the conversations
 * come in. One that fails is tried again when the list is opened the next time.
 */
export function useMigrateConversationFlags(
  conversations: AppConversation[] | undefined,
  hasLastPage: boolean,
): void {
  const { backend, orgId } = useActiveBackend();
  const backendId = backend.id;
  const pins = usePinnedConversationsStore((state) => state.pinsByBackendId[backendId]);
  const archives = useArchivedConversationsStore((state) => state.archivesByBackendId[backendId]);
  const { mutateAsync: updateFlags } = useUpdateConversationTagFlags();
  const attempted = useRef(new Set<string>());

  useEffect(() => {
    if (!conversations || !(pins?.length || archives?.length)) return;
    const loadedIds = new Set(conversations.map(({ id }) => id));

    async function carryOver(conversationId: string) {
      const isPinned = pins?.includes(conversationId);
      const isArchived = archives?.includes(conversationId);
      await updateFlags({
        conversationId,
        changes: {
          ...(isPinned && { [PINNED_TAG]: true }),
          ...(isArchived && { [ARCHIVED_TAG]: true }),
        },
      });
      if (isPinned) usePinnedConversationsStore.getState().remove(backendId, conversationId);
      if (isArchived) useArchivedConversationsStore.getState().remove(backendId, conversationId);
    }
    for (const id of new Set([...(pins ?? []), ...(archives ?? [])])) {
      const attempt = `${backendId} ${id}`;
      if (!loadedIds.has(id) || attempted.current.has(attempt)) continue;
      attempted.current.add(attempt);
      // The page's error toast has told of it.
      carryOver(id).catch(() => {});
    }
    // Others may stand on a page that hasn't been read, or belong to another organisation.
    if (hasLastPage && orgId === null) {
      usePinnedConversationsStore.getState().pruneMissingConversations(backendId, [...loadedIds]);
    }
  }, [backendId, orgId, conversations, hasLastPage, pins, archives, updateFlags]);
}
