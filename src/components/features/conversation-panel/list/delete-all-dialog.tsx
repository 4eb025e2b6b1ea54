/*
 * Reads the complete list of conversations when it mounts, asks for confirmation and then deletes
 * them, counting down as it goes. Confirming is possible only once the whole list has arrived, so
 * a failed read deletes nothing. Afterwards the archive store, the cached lists and the open
 * conversation are brought in line with the ids that were really deleted, and only then does the
 * dialog close.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { createConversationDeletionScope } from "#/api/conversation-service/delete-conversation.ts";
import { ConfirmDeleteConversationModal } from "#/components/blocks/conversations/confirm-delete-conversation-modal.tsx";
import { deleteConversations } from "#/hooks/conversations/use-delete-conversation.ts";
import { CONVERSATION_QUERY_KEYS, PROJECTS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useArchivedConversationsStore } from "#/stores/archived-conversations-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { useLeaveConversation } from "#/hooks/conversations/use-leave-conversation.ts";
import { readAllConversations } from "./read-all-conversations.ts";

/**
 * Asks before all conversations are deleted, also those that the list hasn't loaded. It belongs to the
 * backend that was active when it opened; whoever shows it closes it when the user switches.
 */
export function DeleteAllDialog({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const queryClient = useQueryClient();
  const leaveConversation = useLeaveConversation();
  // An array means that reading is complete; an empty one is also a result, unlike "loading".
  const [conversations, setConversations] = useState<AppConversation[] | "loading" | "error">(
    "loading",
  );
  /** How many are left; null before the user has confirmed. */
  const [leftCount, setLeftCount] = useState<number | null>(null);

  useEffect(() => {
    // Aborted on unmount. Both handlers check the signal, so an answer that comes late changes no
    // state.
    const closing = new AbortController();
    const service = connect(getActiveBackend(), AgentServerConversationService);
    readAllConversations(service.searchConversations, closing.signal).then(
      (all) => closing.signal.aborted || setConversations(all),
      () => closing.signal.aborted || setConversations("error"),
    );
    return () => closing.abort();
  }, []);

  const isReady = Array.isArray(conversations);
  async function deleteAll(): Promise<void> {
    // `leftCount` is set from the first confirmation on, which bars a second run.
    if (!isReady || leftCount !== null) return;
    // Taken once before the first `await` and shared by all deletions. Its backend id is also used
    // for the cleanup below, when another backend may be active.
    const deletionScope = createConversationDeletionScope();
    const total = conversations.length;
    setLeftCount(total);
    const deletions = conversations.map(({ id: conversationId, broken_reason }) => ({
      conversationId,
      deletionScope,
      broken: Boolean(broken_reason),
    }));
    // The callback gets the number done so far: with 4 in total and 1 done, 3 are left. The result
    // holds only the ids that were deleted.
    const deletedIds = await deleteConversations(deletions, (done) => setLeftCount(total - done));
    const { remove } = useArchivedConversationsStore.getState();
    // Conversations that couldn't be deleted keep their entry in the store.
    for (const id of deletedIds) remove(deletionScope.backend.id, id);
    // What is left, if anything, is read anew. By now the user may look at another backend.
    void queryClient.resetQueries({
      queryKey: CONVERSATION_QUERY_KEYS.lists,
      // Limits the reset to lists whose key holds this backend's id, so the lists of other
      // backends stay cached.
      predicate: ({ queryKey }) => queryKey.includes(deletionScope.backend.id),
    });
    // Not awaited, like the reset above, so the dialog doesn't stay open for the new requests.
    void queryClient.invalidateQueries({ queryKey: PROJECTS_QUERY_KEYS.all });
    const failureCount = total - deletedIds.size;
    // One message for all failures: 4 conversations with 2 deleted ids give "2 conversations could
    // not be deleted."
    if (failureCount > 0) {
      const noun = failureCount === 1 ? "conversation" : "conversations";
      displayErrorToast(`${failureCount} ${noun} could not be deleted.`);
    }
    // Passes a test instead of an id, which is true only for deleted conversations, so one whose
    // deletion failed doesn't count as gone.
    leaveConversation((id) => deletedIds.has(id));
    onClose();
  }

  let description = t(conversations === "error" ? I18nKey.ERROR$GENERIC : I18nKey.HOME$LOADING);
  if (isReady) {
    // Shows the full number before confirming and what is left after it. With `||` instead of
    // `??`, a count of 0 would jump back to the full number.
    const count = leftCount ?? conversations.length;
    description = t(I18nKey.CONVERSATION$CONFIRM_DELETE_ALL_DESC, { count });
  }
  return (
    <ConfirmDeleteConversationModal
      title={t(I18nKey.CONVERSATION$CONFIRM_DELETE_ALL_TITLE)}
      description={description}
      isConfirmDisabled={!isReady}
      isPending={leftCount !== null}
      onConfirm={() => void deleteAll()}
      onCancel={() => {
        // Ignored once deletion has begun: closing wouldn't stop the requests, it would only hide
        // their progress.
        if (leftCount === null) onClose();
      }}
    />
  );
}
