/*
 * Draws the content of a menu row: an icon, a text that takes the free width, and a checkmark at
 * the end while the row is active.
 */
import type { ComponentType } from "react";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import {
  dropdownItemGapClassName,
  dropdownItemIconClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * A component and not an element, so that the label itself can set the size and hide it from
 * screen readers.
 */
export type MenuIcon = ComponentType<{ className?: string; "aria-hidden"?: boolean }>;

export function MenuItemLabel({
  icon: Icon,
  text,
  className,
  iconClassName,
  isActive = false,
}: {
  icon: MenuIcon;
  text: string;
  className?: string;
  iconClassName?: string;
  isActive?: boolean;
}) {
  return (
    <span className={cn("flex min-w-0 items-center", dropdownItemGapClassName, className)}>
      <Icon className={cn("size-4", dropdownItemIconClassName, iconClassName)} aria-hidden />
      <span className="flex-1 leading-5">{text}</span>
      {isActive && <SvgCheckmark className="size-3.5 shrink-0" aria-hidden />}
    </span>
  );
}
