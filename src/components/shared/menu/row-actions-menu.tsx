import { Menu } from "@base-ui/react/menu";
import { type ReactNode, useState } from "react";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { SvgThreeDotsVertical } from "#/icons/three-dots-vertical.tsx";
import {
  contextMenuItemClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type RowActionsMenuProps = {
  /** Of the button, and with "-button" left out, of the menu. */
  buttonTestId: string;
  label: string;
  children: ReactNode;
};

/** The button at the end of a list's row, with the actions that it opens. */
export function RowActionsMenu({ buttonTestId, label, children }: RowActionsMenuProps) {
  const portalProps = useAppearancePortalProps();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Menu.Root modal={false} open={isOpen} onOpenChange={setIsOpen}>
      <Menu.Trigger
        data-testid={buttonTestId}
        aria-label={label}
        className={cn(formControlMutedIconButtonClassName, "size-8 rounded-md")}
      >
        <SvgThreeDotsVertical className="size-4" aria-hidden />
      </Menu.Trigger>
      <Menu.Portal {...portalProps}>
        {/* Above the notices, which come while the user goes on with the next action. */}
        <Menu.Positioner sideOffset={8} align="end" className="z-9999">
          <Menu.Popup
            data-testid={buttonTestId.replace("-button", "")}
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
            {children}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}

type RowActionProps = {
  testId: string;
  label: string;
  onSelect: () => void;
  isDisabled?: boolean;
  /** Why it can't be chosen. */
  disabledReason?: string;
  /** Also below the label, and not only where a pointer rests. */
  showsReason?: boolean;
};

export function RowAction({
  testId,
  label,
  onSelect,
  isDisabled = false,
  disabledReason,
  showsReason = false,
}: RowActionProps) {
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
