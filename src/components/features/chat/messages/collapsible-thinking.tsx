/*
 * Puts thoughts behind a button that opens and closes them, and draws nothing when the content is
 * blank.
 */
import { ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { useExpansionKey, useExpansionState } from "../steps/expansion.ts";
import { ThinkingContent } from "./thinking-content.tsx";

export function CollapsibleThinking({
  content,
  expansionId = "reasoning",
}: {
  content: string;
  /**
   * Whether the part is open is looked up by this id. ChatMessageEvent puts the id of its event
   * into it, so that its messages don't share one key.
   */
  expansionId?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isOpen, toggle } = useExpansionState(useExpansionKey(expansionId));
  // This comes after the hooks, which have to run on every render: a streamed message may begin
  // without thoughts and get them later.
  if (!content.trim()) return null;
  return (
    <div className="flex flex-col gap-1">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-label={t(isOpen ? I18nKey.THINKING$COLLAPSE : I18nKey.THINKING$EXPAND)}
        onClick={toggle}
        className="text-muted hover:text-foreground flex w-full cursor-pointer items-center gap-1.5 text-start text-sm"
      >
        {t(I18nKey.THINKING$TITLE)}
        <ChevronRight
          aria-hidden
          size={14}
          className={cn("transition-transform", isOpen ? "rotate-90" : "rtl:rotate-180")}
        />
      </button>
      {isOpen && (
        <div className="border-border-subtle border-s ps-4">
          <ThinkingContent content={content} />
        </div>
      )}
    </div>
  );
}
