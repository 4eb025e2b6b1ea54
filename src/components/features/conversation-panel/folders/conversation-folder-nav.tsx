import type { ConversationFolder, FolderLaunchTarget, RenderConversationRow } from "../types.ts";

export type ConversationFolderNavProps = {
  folders: ConversationFolder[];
  collapsedIds: ReadonlySet<string>;
  expandedPreviewIds: ReadonlySet<string>;
  /** What the previews are chosen from; missing for all. */
  discoveryIds?: ReadonlySet<string>;
  onToggleCollapsed: (folderId: string) => void;
  onTogglePreview: (folderId: string) => void;
  isCreating?: boolean;
  activeConversationId: string | null;
  onStartInFolder?: (target: FolderLaunchTarget) => void;
  renderRow: RenderConversationRow;
};

export function ConversationFolderNav(_props: ConversationFolderNavProps) {
  return null;
}
