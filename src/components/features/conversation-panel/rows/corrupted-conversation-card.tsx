/*
 * Draws a conversation that can't be opened as a native details element: a summary with the title
 * and a badge, and below it the reason, the full id, the last update and a delete button. The
 * browser holds the open state, and the group-open classes follow it to turn the arrow and unfold
 * a cut title.
 */
import { ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { formatMoment } from "#/utils/data/format-moment.ts";

/**
 * The button calls onDelete at once, so a question before the deletion is up to the caller.
 */
type CorruptedConversationCardProps = { conversation: AppConversation; onDelete: () => void };

/** A conversation whose files can't be read: it can't be opened, but says why, and can be deleted. */
export function CorruptedConversationCard({
  conversation,
  onDelete,
}: CorruptedConversationCardProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // An empty title gives way to the untitled text. Of the reasons, "metadata" alone has its own
  // text; every other value, a missing one included, gets the text about the state.
  const { id, title, broken_reason, updated_at } = conversation;
  // A falsy result leaves the time element out. The dateTime attribute keeps the raw value for
  // machines, while the visible text follows the current language.
  const updatedAt = formatMoment(updated_at, i18n.language);
  return (
    <details
      data-testid="corrupted-conversation-card"
      className="group/corrupted text-text-secondary open:bg-surface-raised rounded-lg text-sm"
    >
      <summary className="hover:bg-interactive-hover-low focus-visible:outline-focus flex cursor-pointer list-none items-start gap-2 rounded-lg px-2 py-1.5 focus-visible:outline-2 focus-visible:-outline-offset-2 pointer-coarse:py-3 [&::-webkit-details-marker]:hidden">
        <ChevronRight
          className="text-muted -mx-px mt-1 size-3 shrink-0 group-open/corrupted:rotate-90 rtl:rotate-180"
          aria-hidden
        />
        <span className="flex min-w-0 flex-1">
          <span
            dir="auto"
            className="truncate group-open/corrupted:wrap-anywhere group-open/corrupted:whitespace-normal"
          >
            {title || t(I18nKey.CONVERSATION$UNTITLED)}
          </span>
        </span>
        <span className="bg-danger-soft text-danger-soft-foreground mt-0.5 inline-flex h-4 shrink-0 items-center rounded-full px-1.5 text-[10px]">
          {t(I18nKey.CONVERSATION_PANEL$CORRUPTED)}
        </span>
      </summary>
      <div className="flex flex-col items-start gap-2 ps-6.5 pe-2 pb-2 text-xs">
        <p>
          {t(
            broken_reason === "metadata"
              ? I18nKey.CONVERSATION_PANEL$CORRUPTED_METADATA
              : I18nKey.CONVERSATION_PANEL$CORRUPTED_STATE,
          )}
        </p>
        <code className="text-muted break-all select-text">{id}</code>
        {updatedAt && <time dateTime={updated_at}>{updatedAt}</time>}
        <button
          type="button"
          onClick={onDelete}
          className="border-danger/40 text-danger-soft-foreground hover:bg-danger-soft focus-visible:outline-focus cursor-pointer rounded-md border px-2 py-1 focus-visible:outline-2"
        >
          {t(I18nKey.COMMON$DELETE_CONVERSATION)}
        </button>
      </div>
    </details>
  );
}
