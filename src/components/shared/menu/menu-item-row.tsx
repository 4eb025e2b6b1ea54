/*
 * Draws the content of a menu row with its icon and text together at the start and, if given, a
 * second icon pushed to the far end. Both icons are hidden from screen readers, so what they mean
 * must also be told by the text or the control around it.
 */
import type { ReactNode } from "react";
import {
  dropdownItemGapClassName,
  dropdownItemIconClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

export function MenuItemRow({
  icon,
  text,
  rightIcon,
  className,
}: {
  icon: ReactNode;
  text: string;
  /** For example the arrow of a row that opens a further menu. */
  rightIcon?: ReactNode;
  className?: string;
}) {
  return (
    <span
      className={cn(
        "flex w-full items-center justify-between",
        dropdownItemGapClassName,
        className,
      )}
    >
      <span className={cn("flex items-center", dropdownItemGapClassName)}>
        <span className={dropdownItemIconClassName} aria-hidden="true">
          {icon}
        </span>
        <span className="text-sm leading-5 font-normal">{text}</span>
      </span>
      {rightIcon && (
        <span className={dropdownItemIconClassName} aria-hidden="true">
          {rightIcon}
        </span>
      )}
    </span>
  );
}
