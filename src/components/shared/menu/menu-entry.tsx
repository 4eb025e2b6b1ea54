import { Menu } from "@base-ui/react/menu";
import { createContext, useContext } from "react";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import {
  contextMenuItemClassName,
  dropdownListClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

export const menuPopupClassName = cn(
  dropdownListClassName,
  "border-border-subtle bg-tertiary max-h-(--available-height) overflow-y-auto rounded-md border p-1 shadow-lg outline-none",
);
export const menuItemClassName = cn(
  contextMenuItemClassName,
  "data-highlighted:bg-interactive-hover outline-none",
);

/** True around an entry that no longer applies, and only keeps its place in the open menu. */
export const OutdatedEntryContext = createContext(false);

type MenuEntryProps = {
  icon: MenuIcon;
  label: string;
  onSelect: () => void;
  /** False for what tells by the menu that it is at work. */
  closesMenu?: boolean;
  isDisabled?: boolean;
};

export function MenuEntry({
  icon: Icon,
  label,
  onSelect,
  closesMenu = true,
  isDisabled: isRefused = false,
}: MenuEntryProps) {
  const isDisabled = useContext(OutdatedEntryContext) || isRefused;
  return (
    <Menu.Item
      onClick={onSelect}
      closeOnClick={closesMenu}
      disabled={isDisabled}
      className={cn(menuItemClassName, isDisabled && "opacity-50")}
    >
      <IconMenuLabel icon={<Icon className="context-menu-icon-stroke size-4" />} text={label} />
    </Menu.Item>
  );
}
