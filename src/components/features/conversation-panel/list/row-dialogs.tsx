/*
 * Maps what a row asked for to one of four dialogs and renders it. The archive and tags dialogs do
 * their work here: they close first, then send the change in the background, and go on to the last
 * step only when it succeeded. The delete and stop dialogs are shared blocks that get the same
 * props.
 */
import { type ComponentType, useState } from "react";
import { useTranslation } from "react-i18next";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { DeleteConversationDialog } from "#/components/blocks/conversations/delete-conversation-dialog.tsx";
import { StopConversationDialog } from "#/components/blocks/conversations/stop-conversation-dialog.tsx";
import { useUpdateConversationTagFlags } from "#/hooks/conversations/use-update-conversation-tag-flags.ts";
import { useUpdateConversationTags } from "#/hooks/conversations/use-update-conversation-tags.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useArchivedConversationsStore } from "#/stores/archived-conversations-store.ts";
import { usePinnedConversationsStore } from "#/stores/pinned-conversations-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";
import { ARCHIVED_TAG, PINNED_TAG } from "#/utils/conversations/conversation-tag-flags.ts";
import type { ConversationTags } from "#/utils/conversations/conversation-tags.ts";
import { ConfirmArchiveConversationModal } from "../menus/confirm-archive-conversation-modal.tsx";
import { EditConversationTagsModal } from "../menus/edit-conversation-tags-modal.tsx";
import { applyTagEdit } from "../menus/merge-edited-tags.ts";
import { useLeaveConversation } from "#/hooks/conversations/use-leave-conversation.ts";

/** What a row has asked for. The title is the one that the row showed. */
export type RowDialog =
  | { kind: "delete" | "archive"; conversationId: string; title: string }
  | { kind: "stop" | "tags"; conversationId: string };

/**
 * All four dialogs are given these props, whether or not they use each of them, so that one lookup
 * can render any kind.
 */
type RowDialogProps = {
  conversationId: string;
  title: string;
  /** Missing when the list has lost it meanwhile. */
  conversation: AppConversation | undefined;
  onClose: () => void;
};

/** No dialog waits for the server, and the page's error toast tells of a failure. */
const runInBackground = (action: Promise<unknown>): void => void action.catch(() => {});

function ArchiveDialog({ conversationId, title, onClose }: RowDialogProps) {
  const { mutateAsync: updateFlags } = useUpdateConversationTagFlags();
  const leaveConversation = useLeaveConversation();

  async function confirm() {
    // Closing comes before the first await, so the dialog is gone at once. The rest of the
    // function still runs after it has closed.
    onClose();
    // The backend is read at the moment of confirming, and both stores are changed under that
    // backend's id.
    const { backend } = getActiveBackend();
    usePinnedConversationsStore.getState().remove(backend.id, conversationId);
    useArchivedConversationsStore.getState().remove(backend.id, conversationId);
    // Both flags go in one call. A conversation that kept its pinned tag would still stand among
    // the pinned rows whenever archived ones are shown.
    await updateFlags({ conversationId, changes: { [ARCHIVED_TAG]: true, [PINNED_TAG]: false } });
    // A failed update throws above, so the user leaves the page only once the conversation is
    // archived, and only if this very conversation is open.
    leaveConversation((id) => id === conversationId);
  }
  return (
    <ConfirmArchiveConversationModal
      conversationTitle={title}
      onConfirm={() => runInBackground(confirm())}
      onCancel={onClose}
    />
  );
}

function TagsDialog({ conversationId, conversation, onClose }: RowDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutateAsync: updateTags } = useUpdateConversationTags();
  // The list is refreshed while the user edits.
  const [before] = useState(conversation?.tags);

  async function confirm(tags: ConversationTags) {
    onClose();
    // The merge gets the tags as they were on opening, as the user left them and as they stand
    // now. This lets it tell the user's own changes from those made elsewhere in the meantime.
    await updateTags({ conversationId, edit: (current) => applyTagEdit(before, tags, current) });
    displaySuccessToast(t(I18nKey.CONVERSATION$TAGS_UPDATED));
  }
  return (
    <EditConversationTagsModal
      tags={before}
      onConfirm={(tags) => runInBackground(confirm(tags))}
      onCancel={onClose}
    />
  );
}

/**
 * The satisfies check makes a new kind without a dialog a type error. For deletion, a conversation
 * that the list has lost counts as not broken.
 */
const DIALOGS = {
  delete: ({ conversation, ...props }) => (
    <DeleteConversationDialog {...props} broken={Boolean(conversation?.broken_reason)} />
  ),
  archive: ArchiveDialog,
  stop: StopConversationDialog,
  tags: TagsDialog,
} satisfies Record<RowDialog["kind"], ComponentType<RowDialogProps>>;

type RowDialogsProps = {
  dialog: RowDialog;
  conversations: readonly AppConversation[];
  onClose: () => void;
};

/** Asks before what another click doesn't undo, and sees to it. */
export function RowDialogs({ dialog, conversations, onClose }: RowDialogsProps) {
  const { kind, conversationId } = dialog;
  // The components come from a constant map, so a refresh of the list keeps the same dialog
  // mounted, along with the tags it remembers. The capital letter makes JSX treat the variable as
  // a component.
  const Dialog = DIALOGS[kind];
  return (
    <Dialog
      conversationId={conversationId}
      title={"title" in dialog ? dialog.title : ""}
      conversation={conversations.find(({ id }) => id === conversationId)}
      onClose={onClose}
    />
  );
}
