/*
 * Turns the key of a menu choice into the matching dialog for the open conversation. The type of
 * the keys is derived from the table, and id and title come from hooks, so the caller passes just
 * a key and a way to close.
 */
import type { ComponentType } from "react";
import { HooksModal } from "#/components/blocks/conversation-details/hooks-modal.tsx";
import { PluginsModal } from "#/components/blocks/conversation-details/plugins-modal.tsx";
import { SkillsModal } from "#/components/blocks/conversation-details/skills-modal.tsx";
import { SystemMessageModal } from "#/components/blocks/conversation-details/system-message-modal.tsx";
import { DeleteConversationDialog } from "#/components/blocks/conversations/delete-conversation-dialog.tsx";
import { StopConversationDialog } from "#/components/blocks/conversations/stop-conversation-dialog.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";

type DialogProps = { conversationId: string; title: string; onClose: () => void };

/**
 * A new entry widens ConversationDialog by itself. The satisfies check holds each component to the
 * shared props and still keeps the literal keys, which a plain Record annotation would lose.
 */
const DIALOGS = {
  delete: DeleteConversationDialog,
  stop: StopConversationDialog,
  tools: SystemMessageModal,
  skills: SkillsModal,
  plugins: PluginsModal,
  hooks: HooksModal,
} satisfies Record<string, ComponentType<DialogProps>>;

/** What a menu of the open conversation can open. */
export type ConversationDialog = keyof typeof DIALOGS;

export function ConversationDialogs({
  dialog,
  onClose,
}: {
  dialog: ConversationDialog;
  onClose: () => void;
}) {
  const { conversationId } = useConversationId();
  const { data: record } = useConversationRecord();
  const Dialog = DIALOGS[dialog];
  // Until the record is there the title is empty, and the delete dialog then names the
  // conversation by its id.
  return <Dialog conversationId={conversationId} title={record?.title ?? ""} onClose={onClose} />;
}
