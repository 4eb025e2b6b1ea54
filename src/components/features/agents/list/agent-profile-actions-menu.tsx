import { Menu } from "@base-ui/react/menu";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgThreeDotsVertical } from "#/icons/three-dots-vertical.tsx";
import {
  contextMenuItemClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type AgentProfileMenuItemProps = {
  testId: string;
  label: string;
  onSelect: () => void;
  isDisabled?: boolean;
  /** Why it can't be chosen. */
  disabledReason?: string;
  /** Also below the label, and not only where a pointer rests. */
  showsReason?: boolean;
};

function AgentProfileMenuItem({
  testId,
  label,
  onSelect,
  isDisabled = false,
  disabledReason,
  showsReason = false,
}: AgentProfileMenuItemProps) {
  const attributes = { "data-testid": testId, title: disabledReason };
  if (!isDisabled && !disabledReason) {
    return (
      <Menu.Item
        {...attributes}
        onClick={onSelect}
        className={cn(
          contextMenuItemClassName,
          "data-highlighted:bg-interactive-hover outline-none",
        )}
      >
        {label}
      </Menu.Item>
    );
  }
  // Unknown to the menu, whose arrow keys so pass it by.
  return (
    <div
      {...attributes}
      role="menuitem"
      aria-disabled
      className={cn(
        contextMenuItemClassName,
        "cursor-not-allowed flex-col items-start gap-0 opacity-50 hover:bg-transparent",
      )}
    >
      {label}
      {showsReason && <span className="text-xs">{disabledReason}</span>}
    </div>
  );
}

type AgentProfileActionsMenuProps = {
  onDuplicate: () => void;
  onSetActive: () => void;
  onDelete: () => void;
  deleteDisabledReason?: string;
  setActiveDisabledReason?: string;
  isActive: boolean;
  isActivating: boolean;
};

/** The button at the end of a profile's row, with what it opens. */
export function AgentProfileActionsMenu({
  onDuplicate,
  onSetActive,
  onDelete,
  deleteDisabledReason,
  setActiveDisabledReason,
  isActive,
  isActivating,
}: AgentProfileActionsMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Menu.Root modal={false} open={isOpen} onOpenChange={setIsOpen}>
      <Menu.Trigger
        data-testid="agent-profile-menu-button"
        aria-label={t(I18nKey.SETTINGS$PROFILE_MENU)}
        className={cn(formControlMutedIconButtonClassName, "size-8 rounded-md")}
      >
        <SvgThreeDotsVertical className="size-4" aria-hidden />
      </Menu.Trigger>
      <Menu.Portal {...portalProps}>
        <Menu.Positioner sideOffset={8} align="end" className="z-50">
          <Menu.Popup
            data-testid="agent-profile-menu"
            onKeyDown={(event) => {
              if (event.key !== "Tab") return;
              // Closed so, the menu gives the focus back to its button.
              event.preventDefault();
              event.preventBaseUIHandler();
              setIsOpen(false);
            }}
            className={cn(
              dropdownListClassName,
              "border-border-subtle bg-tertiary w-56 rounded-md border p-1 shadow-lg outline-none",
            )}
          >
            <AgentProfileMenuItem
              testId="agent-profile-duplicate"
              label={t(I18nKey.BUTTON$DUPLICATE)}
              onSelect={onDuplicate}
            />
            <AgentProfileMenuItem
              testId="agent-profile-set-active"
              label={t(I18nKey.SETTINGS$PROFILE_SET_ACTIVE)}
              onSelect={onSetActive}
              isDisabled={isActive || isActivating}
              disabledReason={setActiveDisabledReason}
              showsReason
            />
            <AgentProfileMenuItem
              testId="agent-profile-delete"
              label={t(I18nKey.BUTTON$DELETE)}
              onSelect={onDelete}
              disabledReason={deleteDisabledReason}
            />
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
