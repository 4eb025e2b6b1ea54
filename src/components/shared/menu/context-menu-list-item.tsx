/*
 * Draws one row of a menu as a native button, which with its explicit type never submits a form
 * around it; the caller's classes come last, after the shared ones and the one against wrapping.
 */
import type { ComponentProps } from "react";
import { contextMenuItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { cn } from "#/utils/cn.ts";

export function ContextMenuListItem({
  children,
  testId = "context-menu-list-item",
  onClick,
  isDisabled,
  className,
  ref,
}: Pick<ComponentProps<"button">, "children" | "onClick" | "className" | "ref"> & {
  testId?: string;
  isDisabled?: boolean;
}) {
  return (
    <button
      ref={ref}
      type="button"
      data-testid={testId}
      onClick={onClick}
      disabled={isDisabled}
      className={cn(contextMenuItemClassName, "text-nowrap", className)}
    >
      {children}
    </button>
  );
}
