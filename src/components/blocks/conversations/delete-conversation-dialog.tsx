/*
 * Joins the question about a deletion to the deletion itself. Once confirmed, the dialog closes at
 * once, and the request, the cleanup of the archive store and the way off the page follow in that
 * order. A failed request ends the chain, so the archive entry and the page stay as they were.
 */
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { useDeleteConversation } from "#/hooks/conversations/use-delete-conversation.ts";
import { useLeaveConversation } from "#/hooks/conversations/use-leave-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useArchivedConversationsStore } from "#/stores/archived-conversations-store.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { ConfirmDeleteConversationModal } from "./confirm-delete-conversation-modal.tsx";

type DeleteConversationDialogProps = {
  conversationId: string;
  title: string;
  /** The server can't read it. */
  broken?: boolean;
  onClose: () => void;
};

/** Asks, deletes the conversation and leads away from its page. */
export function DeleteConversationDialog({
  conversationId,
  title,
  broken = false,
  onClose,
}: DeleteConversationDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutateAsync: deleteConversation } = useDeleteConversation();
  const leaveConversation = useLeaveConversation();

  async function confirm() {
    // No dialog waits for the server.
    onClose();
    // Read before the wait: the user may switch backends meanwhile, and the archive entry belongs
    // to the one that was active at the start.
    const { backend } = getActiveBackend();
    try {
      // mutateAsync rejects on failure, which keeps the steps after the try for a deletion that
      // worked.
      await deleteConversation({ conversationId, broken });
    } catch {
      // The page's error toast has told of it.
      if (broken) displayErrorToast(t(I18nKey.CONVERSATION_PANEL$CORRUPTED_DELETE_FAILED));
      return;
    }
    useArchivedConversationsStore.getState().remove(backend.id, conversationId);
    leaveConversation((id) => id === conversationId);
  }
  return (
    <ConfirmDeleteConversationModal
      conversationTitle={title || conversationId}
      onConfirm={() => void confirm()}
      onCancel={onClose}
    />
  );
}
