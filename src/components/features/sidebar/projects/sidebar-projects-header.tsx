/*
 * Renders the heading of the projects beside a button for a new one. Folding goes through the
 * projects nav store: the title toggles sectionCollapsed there, and the section reads it to leave
 * out its list, so nothing is passed between the two. Without collapsible, as in the popover, the
 * title is plain text and the stored folding has no effect.
 */
import { ChevronDown, Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useProjectsNavStore } from "#/stores/projects-nav-store.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { projectRowHeightClassName } from "./projects-room.tsx";

type SidebarProjectsHeaderProps = {
  /** The title folds the list below it. */
  collapsible?: boolean;
  /** Before the dialog opens. */
  onCreate?: () => void;
};

export function SidebarProjectsHeader({
  collapsible = false,
  onCreate,
}: SidebarProjectsHeaderProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // When sectionCollapsed is true, aria-expanded is false and the chevron, which points down by
  // default, turns to point right, or left in a right-to-left page.
  const { sectionCollapsed, toggleSection, openNewProject } = useProjectsNavStore();
  const title = t(I18nKey.PROJECTS$TITLE);
  // Used twice, as the tooltip and as the accessible name, because the button itself shows nothing
  // but an icon.
  const createLabel = t(I18nKey.PROJECTS$NEW);
  return (
    <header
      className={cn(projectRowHeightClassName, "flex items-center justify-between gap-2 ps-2 pe-1")}
    >
      <h2 className="text-muted min-w-0 text-xs font-medium">
        {collapsible ? (
          <button
            type="button"
            aria-expanded={!sectionCollapsed}
            onClick={toggleSection}
            className="hover:text-contrast flex max-w-full cursor-pointer items-center gap-1 rounded pointer-coarse:min-h-11"
          >
            <span className="truncate">{title}</span>
            <ChevronDown
              className={cn(
                "size-3.5 shrink-0 transition-transform duration-150 motion-reduce:transition-none",
                sectionCollapsed && "-rotate-90 rtl:rotate-90",
              )}
              aria-hidden
            />
          </button>
        ) : (
          title
        )}
      </h2>
      <StyledTooltip content={createLabel} placement="top">
        <button
          type="button"
          data-testid="new-project-button"
          aria-label={createLabel}
          onClick={() => {
            // The popover passes its close here, so that it goes away as the dialog comes. The
            // section passes nothing and the call is skipped.
            onCreate?.();
            openNewProject();
          }}
          className={cn(
            formControlMutedIconButtonClassName,
            "size-7 shrink-0 rounded-md pointer-coarse:size-10",
          )}
        >
          <Plus className="size-4" aria-hidden />
        </button>
      </StyledTooltip>
    </header>
  );
}
