/*
 * Gathers the callbacks of all conversation rows in one memoised object. Some hand a description
 * of a dialog to the owner of the list, while the others start a mutation or a new conversation
 * right away. Unarchiving and pinning touch two places, the tag on the conversation and a store
 * that is kept per backend.
 */
import { useMemo } from "react";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { useUpdateConversationTagFlags } from "#/hooks/conversations/use-update-conversation-tag-flags.ts";
import { useUpdateConversationTitle } from "#/hooks/conversations/use-update-conversation-title.ts";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { useTurnIntoProject } from "#/hooks/projects/use-turn-into-project.ts";
import { useArchivedConversationsStore } from "#/stores/archived-conversations-store.ts";
import { usePinnedConversationsStore } from "#/stores/pinned-conversations-store.ts";
import {
  ARCHIVED_TAG,
  isPinned,
  PINNED_TAG,
} from "#/utils/conversations/conversation-tag-flags.ts";
import type { ConversationRowActions } from "../rows/conversation-list-row.tsx";
import type { RowDialog } from "./row-dialogs.tsx";

type Options = {
  openDialog: (dialog: RowDialog) => void;
  /**
   * Null closes whichever menu is open.
   */
  openMenu: (contextMenuId: string | null) => void;
};

/** What the rows can do. What needs a question or an editor only opens its dialog. */
export function useRowActions({ openDialog, openMenu }: Options): ConversationRowActions {
  // Only the mutate functions are taken out: they keep their identity between renders, which the
  // whole mutation result doesn't, and the memo below depends on that.
  const { mutate: updateFlags } = useUpdateConversationTagFlags();
  const { mutate: updateTitle } = useUpdateConversationTitle();
  const openNewConversation = useOpenNewConversation();
  const getProjectAction = useTurnIntoProject();
  // The row renderer lists this object among its dependencies, so a new one on each render would
  // give all rows new props.
  return useMemo(
    () => ({
      onOpenMenu: openMenu,
      onDelete: (conversationId, title) => openDialog({ kind: "delete", conversationId, title }),
      onArchive: (conversationId, title) => openDialog({ kind: "archive", conversationId, title }),
      onStop: (conversationId) => openDialog({ kind: "stop", conversationId }),
      onEditTags: (conversationId) => openDialog({ kind: "tags", conversationId }),
      onUnarchive({ id }) {
        updateFlags({ conversationId: id, changes: { [ARCHIVED_TAG]: false } });
        // The backend is read when the action runs, not when the object is built, so it needn't be
        // a dependency.
        useArchivedConversationsStore.getState().remove(getActiveBackend().backend.id, id);
      },
      onTogglePin(conversation) {
        const { id } = conversation;
        // Turns round what the row shows: a pinned conversation gets false, any other true.
        updateFlags({ conversationId: id, changes: { [PINNED_TAG]: !isPinned(conversation) } });
        // Removed in both directions, so that a new pin is written as a tag and not to the store
        // as well.
        usePinnedConversationsStore.getState().remove(getActiveBackend().backend.id, id);
      },
      onChangeTitle: (conversationId, newTitle) => updateTitle({ conversationId, newTitle }),
      onNewConversationInSandbox: (sandboxId, sourceConversationId, sandboxWorkspace) =>
        void openNewConversation({
          sandboxId,
          sourceConversationId,
          sandboxWorkspace,
          entryPoint: "sidebar_new_conversation_in_sandbox",
        }),
      getProjectAction,
    }),
    [openDialog, openMenu, updateFlags, updateTitle, openNewConversation, getProjectAction],
  );
}
