/*
 * Lays out what the popover holds, from a usage and a compaction that the parent hands in, and
 * keeps no state itself. The token counts go to the title, to the bar as a percentage, and to the
 * figures beside the compact button. The bar and the last row share one handler that leads to the
 * usage tab.
 */
import { Coins } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Separator } from "#/components/shared/menu/separator.tsx";
import type { useContextCompaction } from "#/hooks/use-context-compaction.ts";
import { useSelectConversationTab } from "#/hooks/use-select-conversation-tab.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  type ContextUsage,
  contextWindowPercent,
  formatTokenCount,
} from "#/utils/conversations/context-usage.ts";
import { CompactionIcon } from "./compaction-icon.tsx";
import { ContextWindowBar } from "./context-window-bar.tsx";
import { ContextWindowTitle } from "./context-window-title.tsx";

type ContextWindowDetailsProps = {
  usage: ContextUsage;
  /**
   * The parent calls the hook and passes its result, so a compaction begun before the popover was
   * closed still shows as running when it is opened again.
   */
  compaction: ReturnType<typeof useContextCompaction>;
  onClose: () => void;
};

/** What the meter tells of the context, and the ways to do something about it. */
export function ContextWindowDetails({ usage, compaction, onClose }: ContextWindowDetailsProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigateToTab } = useSelectConversationTab();
  const { perTurnToken, contextWindow } = usage;
  // Whether the popover is open is the parent's state, so it has to be told to close before the
  // tab is chosen. Compacting doesn't call this, which leaves the popover open with its spinner in
  // view.
  const openUsage = () => {
    onClose();
    navigateToTab("usage");
  };
  return (
    <>
      <div className="flex flex-col gap-1 p-2">
        <ContextWindowTitle {...usage} />
        <button
          type="button"
          aria-label={t(I18nKey.COMMON$USAGE)}
          onClick={openUsage}
          className="cursor-pointer py-1"
        >
          <ContextWindowBar percent={contextWindowPercent(perTurnToken, contextWindow)} />
        </button>
      </div>
      <div className="flex items-center gap-2 pe-2">
        <button
          type="button"
          disabled={compaction.isDisabled}
          aria-busy={compaction.isCompacting}
          onClick={compaction.handleCompact}
          className={cn(contextMenuItemClassName, "flex-1")}
        >
          <CompactionIcon isCompacting={compaction.isCompacting} />
          {t(I18nKey.CONVERSATION$COMPACT_CONTEXT)}
        </button>
        <span className="text-muted text-xs whitespace-nowrap tabular-nums">
          {formatTokenCount(perTurnToken)} / {formatTokenCount(contextWindow)}
        </span>
      </div>
      <Separator inset="menu" />
      <button type="button" onClick={openUsage} className={contextMenuItemClassName}>
        <Coins className="text-muted size-4 shrink-0" aria-hidden />
        {t(I18nKey.COMMON$USAGE)}
      </button>
    </>
  );
}
