/*
 * Draws a headed section of pinned conversations and leaves its rows to PreviewRows, which
 * shortens the list until the caller says it is expanded. The caller holds that flag and hears of
 * clicks through onTogglePreview.
 */
import { Pin } from "lucide-react";
import { useCallback, useId } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { RenderConversationRow } from "../types.ts";
import { PreviewRows } from "./preview-rows.tsx";

type PinnedConversationsSectionProps = {
  conversations: AppConversation[];
  isPreviewExpanded: boolean;
  onTogglePreview: () => void;
  activeConversationId: string | null;
  /**
   * Draws a line below the section, outside of it.
   */
  hasDivider: boolean;
  renderRow: RenderConversationRow;
};

export function PinnedConversationsSection({
  conversations,
  isPreviewExpanded,
  onTogglePreview,
  activeConversationId,
  hasDivider,
  renderRow,
}: PinnedConversationsSectionProps) {
  const { t } = useTranslation();
  // Generated, so that the section can take its name from the heading without a fixed id that
  // might occur twice.
  const headingId = useId();
  // Tells renderRow where the row stands, which PreviewRows doesn't know, as it passes on the
  // conversation alone.
  const renderPinnedRow = useCallback(
    (conversation: AppConversation) => renderRow(conversation, { inPinnedSection: true }),
    [renderRow],
  );
  return (
    <>
      <section
        aria-labelledby={headingId}
        data-testid="pinned-conversations"
        className="flex flex-col"
      >
        <h3
          id={headingId}
          className="text-muted flex items-center gap-2 px-2 py-1.5 text-sm font-medium"
        >
          <Pin aria-hidden className="size-4 shrink-0" />
          {t(I18nKey.CONVERSATION_PANEL$PINNED)}
        </h3>
        <PreviewRows
          conversations={conversations}
          isExpanded={isPreviewExpanded}
          onToggle={onTogglePreview}
          activeConversationId={activeConversationId}
          renderRow={renderPinnedRow}
        />
      </section>
      {hasDivider && <hr className="border-border my-2 border-t" />}
    </>
  );
}
