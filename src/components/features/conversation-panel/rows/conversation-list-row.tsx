import type { AppConversation } from "#/types/app-conversation.ts";
import type { ProjectAction, SandboxWorkspaceChoice } from "../types.ts";

/** The same functions for all rows and for as long as the list is shown, so that a row is only drawn anew when it changes. */
export type ConversationRowActions = {
  onDelete: (conversationId: string, title: string) => void;
  onArchive: (conversationId: string, title: string) => void;
  onUnarchive: (conversation: AppConversation) => void;
  onStop: (conversationId: string) => void;
  onNewConversationInSandbox: (
    sandboxId: string,
    conversationId: string,
    choice: SandboxWorkspaceChoice,
  ) => void;
  onEditTags: (conversationId: string) => void;
  onChangeTitle: (conversationId: string, title: string) => void;
  onTogglePin: (conversation: AppConversation) => void;
  /** The id of the row whose menu opens, or null. */
  onOpenMenu: (contextMenuId: string | null) => void;
  getProjectAction?: (conversation: AppConversation) => ProjectAction | null;
};

export type ConversationListRowProps = {
  conversation: AppConversation;
  displayTitle: string;
  titlePending: boolean;
  timestampLabel?: string;
  href: string;
  isActive: boolean;
  isPinned: boolean;
  isArchived: boolean;
  explicitlyArchived: boolean;
  contextMenuOpen: boolean;
  contextMenuId: string;
  isInMobileDrawer: boolean;
  inPinnedSection: boolean;
  allowEditTags: boolean;
  showHoverMetadata: boolean;
  showRepoBranchMetadata: boolean;
  showLlmProfiles: boolean;
  showTagsMetadata: boolean;
  /** Missing while the profiles load, null when there is no such profile. */
  agentProfileName?: string | null;
  actions: ConversationRowActions;
};

export function ConversationListRow(_props: ConversationListRowProps) {
  return null;
}
