/*
 * Renders the overview's three-dot menu: a row for the workspace, one for git and one per git
 * part, each with its own pin button. Pin state comes in through the pins prop and is changed
 * through its toggles, while the menu itself owns just whether its popover is open. The row of a
 * git part can also lead to the full view, if useOpenFromOverview has an opener under that part's
 * name.
 */
import { Popover } from "@base-ui/react/popover";
import { Folder, GitBranch, type LucideIcon } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgThreeDotsVertical } from "#/icons/three-dots-vertical.tsx";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { CONVERSATION_OVERVIEW_GIT_PARTS } from "#/utils/conversations/conversation-local-storage.ts";
import { OVERVIEW_GIT_PARTS } from "./overview-git-parts.ts";
import { OverviewPinButton } from "./overview-pin-button.tsx";
import { useOpenFromOverview } from "./use-open-from-overview.ts";
import type { OverviewPins } from "./use-overview-pins.ts";

type SectionRowProps = {
  icon: LucideIcon;
  label: string;
  /**
   * Indents the row, so that it reads as belonging to the git row above it.
   */
  isPart?: boolean;
  isPinned: boolean;
  onTogglePin: () => void;
  /** None for a row that only has a pin. */
  onOpen?: () => void;
};

/**
 * With onOpen the name is a button; without it, a span in the same classes with the pointer and
 * the hover background taken back. The pin button stands beside the name and not inside it, since
 * HTML doesn't allow a button within a button.
 */
function SectionRow({
  icon: Icon,
  label,
  isPart = false,
  isPinned,
  onTogglePin,
  onOpen,
}: SectionRowProps) {
  const name = <IconMenuLabel icon={<Icon className="size-4" />} text={label} />;
  const className = cn(contextMenuItemClassName, "min-w-0 flex-1", isPart && "ps-6");
  return (
    <li className="flex items-center gap-0.5">
      {onOpen ? (
        <button type="button" onClick={onOpen} className={className}>
          {name}
        </button>
      ) : (
        <span className={cn(className, "cursor-default hover:bg-transparent")}>{name}</span>
      )}
      <OverviewPinButton name={label} isPinned={isPinned} onClick={onTogglePin} />
    </li>
  );
}

/** Says what the overview shows, and opens what it has left out. */
export function OverviewSectionsMenu({ pins }: { pins: OverviewPins }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  useEscapeBoundary(isOpen);
  // Widened to a partial record so that it can be indexed by a part's name. The type then says
  // that an opener may be missing, which makes the check further down necessary.
  const openers: Partial<Record<string, () => void>> = useOpenFromOverview();
  const label = t(I18nKey.COMMON$MORE_OPTIONS);
  return (
    <Popover.Root open={isOpen} onOpenChange={setIsOpen}>
      <Popover.Trigger
        aria-label={label}
        title={label}
        className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
      >
        <SvgThreeDotsVertical className="size-4" aria-hidden />
      </Popover.Trigger>
      <PopoverSurface
        side="bottom"
        align="end"
        data-testid="overview-sections-menu"
        aria-label={label}
        className="w-60"
      >
        <ul>
          <SectionRow
            icon={Folder}
            label={t(I18nKey.CONVERSATION$OVERVIEW_WORKSPACE)}
            isPinned={pins.isSectionPinned("workspace")}
            onTogglePin={() => pins.toggleSection("workspace")}
          />
        </ul>
        <Separator inset="menu" />
        <ul>
          <SectionRow
            icon={GitBranch}
            label={t(I18nKey.CONVERSATION$OVERVIEW_GIT)}
            isPinned={pins.isSectionPinned("git")}
            onTogglePin={() => pins.toggleSection("git")}
          />
          {CONVERSATION_OVERVIEW_GIT_PARTS.map((part) => {
            const { label: partLabel, Icon } = OVERVIEW_GIT_PARTS[part];
            // Undefined for a part without an opener. The && below then passes undefined as
            // onOpen, and the row shows its name as plain text with a pin.
            const open = openers[part];
            return (
              <SectionRow
                key={part}
                icon={Icon}
                label={t(partLabel)}
                isPart
                isPinned={pins.isGitPartPinned(part)}
                onTogglePin={() => pins.toggleGitPart(part)}
                onOpen={
                  open &&
                  (() => {
                    // The popover is controlled by isOpen and the row is an ordinary button, so
                    // the press has to close the menu itself. Toggling a pin doesn't do this, so
                    // several pins can be changed in one visit.
                    setIsOpen(false);
                    open();
                  })
                }
              />
            );
          })}
        </ul>
      </PopoverSurface>
    </Popover.Root>
  );
}
