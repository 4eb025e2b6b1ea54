import type { ReactNode } from "react";
import {
  dropdownItemGapClassName,
  dropdownItemIconSlotClassName,
} from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

export function IconMenuLabel({
  icon,
  text,
  className,
}: {
  icon: ReactNode;
  text: string;
  className?: string;
}) {
  return (
    <span className={cn("flex w-full min-w-0 items-center", dropdownItemGapClassName, className)}>
      <span className={dropdownItemIconSlotClassName} aria-hidden="true">
        {icon}
      </span>
      <span className="min-w-0 flex-1 truncate">{text}</span>
    </span>
  );
}
