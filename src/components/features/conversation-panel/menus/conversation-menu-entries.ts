import type { ProjectAction, SandboxWorkspaceChoice } from "../types.ts";

/** What a conversation's menu knows and does. An entry without its action is not there. */
export type ConversationMenuEntries = {
  conversationId?: string;
  executionStatus?: string | null;
  sandboxStatus?: string | null;
  isShared?: boolean;
  /** Begins to edit the title in its place. */
  onRename?: () => void;
  onEditTags?: () => void;
  turnIntoProject?: ProjectAction;
  onNewConversationInSandbox?: (choice: SandboxWorkspaceChoice) => void;
  onStop?: () => void;
  onToggleShared?: (isShared: boolean) => void;
  onArchive?: () => void;
  onUnarchive?: () => void;
  onDelete?: () => void;
};
