import { Menu } from "@base-ui/react/menu";
import { ChevronRight } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { cn } from "#/utils/cn.ts";
import { menuItemClassName, menuPopupClassName } from "./menu-entry.tsx";

/** Not so once something was chosen, which may put the user into a text. */
const isFocusInMenu = () =>
  document.activeElement === document.body ||
  Boolean(document.activeElement?.closest("[role=menu]"));

/** A row of a menu that opens a further one beside it, or below it where there is no room. */
export function Submenu({
  label,
  isDisabled = false,
  className = "min-w-50",
  onOpenChange,
  children,
}: {
  label: ReactNode;
  isDisabled?: boolean;
  /** Its width, except on a phone. */
  className?: string;
  onOpenChange?: ComponentProps<typeof Menu.SubmenuRoot>["onOpenChange"];
  children: ReactNode;
}) {
  const portalProps = useAppearancePortalProps();
  const isNarrow = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  return (
    <Menu.SubmenuRoot onOpenChange={onOpenChange}>
      <Menu.SubmenuTrigger
        openOnHover
        disabled={isDisabled}
        className={cn(
          menuItemClassName,
          "data-popup-open:bg-interactive-hover justify-between",
          isDisabled && "opacity-50",
        )}
      >
        {label}
        <ChevronRight className="text-muted size-4 shrink-0 rtl:rotate-180" aria-hidden />
      </Menu.SubmenuTrigger>
      <Menu.Portal {...portalProps}>
        <Menu.Positioner
          side={isNarrow ? "bottom" : "inline-end"}
          align="start"
          sideOffset={isNarrow ? 0 : 4}
          collisionPadding={8}
          className="z-50"
        >
          <Menu.Popup
            finalFocus={isFocusInMenu}
            className={cn(menuPopupClassName, isNarrow ? "w-(--anchor-width)" : className)}
          >
            {children}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.SubmenuRoot>
  );
}
