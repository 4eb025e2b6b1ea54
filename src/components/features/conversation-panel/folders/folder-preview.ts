/*
 * Picks the few conversations that a collapsed folder shows, and tells whether others are left
 * out.
 */
import type { AppConversation } from "#/types/app-conversation.ts";

type FolderPreviewOptions = {
  isExpanded: boolean;
  activeConversationId: string | null;
  /** What the preview is chosen from; missing for all. */
  discoveryIds?: ReadonlySet<string>;
  limit?: number;
};

/** The first conversations of a folder, the active one always among them. */
export function getFolderPreview(
  conversations: AppConversation[],
  { isExpanded, activeConversationId, discoveryIds, limit = 5 }: FolderPreviewOptions,
): { conversations: AppConversation[]; isTruncated: boolean } {
  const isActive = ({ id }: AppConversation) => id === activeConversationId;
  const discovered = conversations.filter(({ id }) => !discoveryIds || discoveryIds.has(id));
  const active = conversations.find(isActive);
  // With 1 2 3 discovered and 5 active, this gives 1 2 3 5.
  const base = active && !discovered.includes(active) ? [...discovered, active] : discovered;

  // With no active one the index is -1, so nothing is moved. With limit 5 and 7 at index 6, four
  // are kept and 7 follows.
  const isActiveBeyond = base.findIndex(isActive) >= limit;
  const preview =
    active && isActiveBeyond ? [...base.slice(0, limit - 1), active] : base.slice(0, limit);
  return {
    conversations: isExpanded ? conversations : preview,
    isTruncated: preview.length < conversations.length,
  };
}
