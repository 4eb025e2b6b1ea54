/*
 * Renders the sidebar button that opens the command menu. Expanded, it shows its label and the
 * keyboard shortcut; collapsed, it shows the icon alone and the tooltip takes over the label. The
 * open action comes from the command menu store, so the button keeps no state of its own.
 */
import { useTranslation } from "react-i18next";
import { sidebarRowClassName } from "#/components/blocks/navigation/sidebar-nav-link.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgSearch } from "#/icons/search.tsx";
import { useCommandMenuStore } from "#/stores/command-menu-store.ts";
import { commandMenuShortcutLabelKey } from "#/utils/browser/command-menu-shortcut.ts";
import { cn } from "#/utils/cn.ts";

export function CommandMenuTrigger({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Used as tooltip, aria-label and visible text, so the button keeps its accessible name when the
  // collapsed sidebar drops the text.
  const label = t(I18nKey.COMMAND_MENU$OPEN_LABEL);
  return (
    <StyledTooltip content={label} isDisabled={!collapsed}>
      <button
        type="button"
        data-testid="command-menu-trigger"
        aria-label={label}
        aria-haspopup="dialog"
        onClick={useCommandMenuStore((menu) => menu.open)}
        className={cn(sidebarRowClassName, "cursor-pointer")}
      >
        <SvgSearch className="size-4.5 shrink-0" aria-hidden />
        {!collapsed && (
          <>
            <span className="flex-1 truncate text-start">{label}</span>
            <kbd className="text-muted shrink-0 font-sans text-xs">
              {t(commandMenuShortcutLabelKey())}
            </kbd>
          </>
        )}
      </button>
    </StyledTooltip>
  );
}
