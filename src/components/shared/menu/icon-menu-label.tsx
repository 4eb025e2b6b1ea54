/*
 * Sets an icon beside a text that is cut off when the row is too narrow. The icon arrives as a
 * ready element and is hidden from screen readers, so the text alone names the row.
 */
import type { ReactNode } from "react";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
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
      <TruncatedText className="min-w-0 flex-1">{text}</TruncatedText>
    </span>
  );
}
