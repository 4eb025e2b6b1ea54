/*
 * Draws a list of conversations, cut by getFolderPreview unless expanded, and a button that
 * switches between the two. It keeps no state; the caller flips isExpanded when onToggle is
 * called.
 */
import { useTranslation } from "react-i18next";
import { LongList } from "#/components/shared/long-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getFolderPreview } from "./folder-preview.ts";
import { ESTIMATED_ROW_HEIGHT, getConversationId } from "./long-list-of-rows.ts";

type PreviewRowsProps = {
  conversations: AppConversation[];
  isExpanded: boolean;
  onToggle: () => void;
  activeConversationId: string | null;
  /**
   * Narrows the collapsed preview only; the expanded list has every conversation.
   */
  discoveryIds?: ReadonlySet<string>;
  renderRow: (conversation: AppConversation) => React.ReactNode;
};

/** The first rows, and a button for the others. */
export function PreviewRows({
  conversations,
  isExpanded,
  onToggle,
  activeConversationId,
  discoveryIds,
  renderRow,
}: PreviewRowsProps) {
  const { t } = useTranslation();
  // isTruncated is about the collapsed preview even while expanded, so the button stays to lead
  // back. Of eight conversations five are shown and the button is there in both states; with five
  // there is none.
  const preview = getFolderPreview(conversations, {
    isExpanded,
    activeConversationId,
    discoveryIds,
  });
  return (
    <>
      <LongList
        items={preview.conversations}
        getKey={getConversationId}
        renderItem={renderRow}
        estimatedItemHeight={ESTIMATED_ROW_HEIGHT}
      />
      {preview.isTruncated && (
        <button
          type="button"
          aria-expanded={isExpanded}
          onClick={onToggle}
          className="text-muted hover:bg-interactive-hover hover:text-contrast cursor-pointer rounded-md px-2 py-1 text-start text-xs pointer-coarse:min-h-11"
        >
          {t(isExpanded ? I18nKey.CONVERSATION_PANEL$LESS : I18nKey.CONVERSATION_PANEL$MORE)}
        </button>
      )}
    </>
  );
}
