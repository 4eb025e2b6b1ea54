import type { RepositorySelection } from "#/types/app-conversation.ts";
import type { ProjectAction, SandboxWorkspaceChoice } from "../types.ts";

export type ConversationCardProps = {
  conversationId?: string;
  title?: string;
  titlePending?: boolean;
  createdBy?: string;
  timestampLabel?: string;
  executionStatus?: string | null;
  isStarting?: boolean;
  sandboxStatus?: string | null;
  isArchived?: boolean;
  selectedRepository?: Omit<RepositorySelection, "git_provider_id"> | null;
  workspaceWorkingDir?: string | null;
  lastUpdatedAt?: string | null;
  createdAt?: string | null;
  showRepositoryMetadata?: boolean;
  showLlmProfiles?: boolean;
  llmModel?: string | null;
  agentKind?: "velquin" | "acp" | null;
  acpServer?: string | null;
  acpModels?: { id: string; label: string }[] | null;
  tags?: Record<string, string> | null;
  showTags?: boolean;
  isActive?: boolean;
  contextMenuOpen?: boolean;
  onContextMenuToggle?: (isOpen: boolean) => void;
  isPinned?: boolean;
  alwaysShowPinIcon?: boolean;
  isShared?: boolean;
  onTogglePin?: () => void;
  onDelete?: () => void;
  onArchive?: () => void;
  onUnarchive?: () => void;
  onStop?: () => void;
  onNewConversationInSandbox?: (choice: SandboxWorkspaceChoice) => void;
  onChangeTitle?: (title: string) => void;
  onEditTags?: () => void;
  turnIntoProject?: ProjectAction;
  onToggleShared?: (isShared: boolean) => void;
};

export function ConversationCard(_props: ConversationCardProps) {
  return null;
}
