import type { ConversationCardProps } from "../rows/conversation-card.tsx";

export type ConversationCardMenuButtonProps = Pick<
  ConversationCardProps,
  | "conversationId"
  | "executionStatus"
  | "sandboxStatus"
  | "isShared"
  | "onDelete"
  | "onArchive"
  | "onUnarchive"
  | "onStop"
  | "onNewConversationInSandbox"
  | "onEditTags"
  | "turnIntoProject"
  | "onToggleShared"
> & {
  isOpen: boolean;
  onContextMenuToggle: (isOpen: boolean) => void;
  /** Begins to edit the title in its place. */
  onRename?: () => void;
};

export function ConversationCardMenuButton(_props: ConversationCardMenuButtonProps) {
  return null;
}
