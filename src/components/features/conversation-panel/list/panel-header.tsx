/*
 * Draws the bar above the list, with the title on the left and the caller's menus on the right.
 * Given folders, the title becomes a button that opens or closes them together; without them it is
 * plain text.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

type PanelHeaderProps = {
  /** Set while there are folders, which the title opens and closes together. */
  folders?: { areAllCollapsed: boolean; onToggleAll: () => void };
  /**
   * The border is there either way and only turns transparent, so the header keeps its height when
   * this changes.
   */
  hasSeparator: boolean;
  /** The menus beside the title. */
  children: ReactNode;
};

/**
 * The button reports itself as expanded as soon as one folder is open, since only areAllCollapsed
 * makes it false.
 */
export function PanelHeader({ folders, hasSeparator, children }: PanelHeaderProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const title = t(I18nKey.SIDEBAR$CONVERSATIONS);
  return (
    <header
      className={cn(
        "flex h-9 shrink-0 items-center justify-between gap-2 border-b px-2",
        hasSeparator ? "border-border-subtle" : "border-transparent",
      )}
    >
      <h2 className="text-muted min-w-0 truncate text-xs font-medium">
        {folders ? (
          <button
            type="button"
            aria-expanded={!folders.areAllCollapsed}
            onClick={folders.onToggleAll}
            className="hover:text-contrast cursor-pointer rounded pointer-coarse:min-h-11"
          >
            {title}
          </button>
        ) : (
          title
        )}
      </h2>
      <div className="flex shrink-0 items-center">{children}</div>
    </header>
  );
}
