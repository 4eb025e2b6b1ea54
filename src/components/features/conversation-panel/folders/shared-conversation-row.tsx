/*
 * Turns a shared conversation into the props of a ConversationCard: its link, title, metadata as
 * the preferences ask, and menu. The caller holds which menu is open.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { useWithBackendSelectionParams } from "#/hooks/backends/use-with-backend-selection-params.ts";
import { useUpdateConversationPublicFlag } from "#/hooks/conversations/use-update-conversation-public-flag.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { useConversationPanelPreferences } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { ConversationCard } from "../rows/conversation-card.tsx";

type SharedConversationRowProps = {
  conversation: AppConversation;
  /**
   * Missing while the creator is looked up, or if there is none.
   */
  createdBy?: string;
  /** Only who has shared a conversation can take it back. */
  isOwn: boolean;
  isActive: boolean;
  /**
   * Differs between rows of the same conversation in different folders.
   */
  menuId: string;
  isMenuOpen: boolean;
  /**
   * Takes this row's menuId to open its menu, and null to close it.
   */
  onOpenMenu: (menuId: string | null) => void;
};

/**
 * The list makes a new renderRow whenever a menu opens or closes. Thanks to memo, only rows whose
 * own props change are drawn again, which needs onOpenMenu to stay the same function.
 */
export const SharedConversationRow = memo(function SharedConversationRow({
  conversation,
  createdBy,
  isOwn,
  isActive,
  menuId,
  isMenuOpen,
  onOpenMenu,
}: SharedConversationRowProps) {
  const { t } = useTranslation();
  const withBackendSelectionParams = useWithBackendSelectionParams();
  const { mutate: updatePublicFlag } = useUpdateConversationPublicFlag();
  const showRepositoryMetadata = useConversationPanelPreferences(
    (state) => state.showRepoBranchMetadata,
  );
  const showTags = useConversationPanelPreferences((state) => state.showTagsMetadata);
  // An empty title is replaced by the untitled label below, and the id is encoded because it
  // becomes a single segment of the path.
  const { id, title, updated_at, tags } = conversation;
  return (
    <ConversationCard
      link={{ to: withBackendSelectionParams(`/conversations/${encodePathSegment(id)}`) }}
      conversationId={id}
      title={title || t(I18nKey.CONVERSATION$UNTITLED)}
      createdBy={createdBy}
      selectedRepository={conversation}
      showRepositoryMetadata={showRepositoryMetadata}
      lastUpdatedAt={updated_at}
      tags={tags}
      showTags={showTags}
      isActive={isActive}
      isShared
      contextMenuOpen={isMenuOpen}
      onContextMenuToggle={(isOpen) => onOpenMenu(isOpen ? menuId : null)}
      onToggleShared={
        isOwn ? (isPublic) => updatePublicFlag({ conversationId: id, isPublic }) : undefined
      }
    />
  );
});
