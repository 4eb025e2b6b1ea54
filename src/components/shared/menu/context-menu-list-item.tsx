import type { MouseEventHandler, ReactNode, Ref } from "react";
import { contextMenuItemClassName } from "#/utils/dropdown-classes.ts";
import { cn } from "#/utils/utils.ts";

export function ContextMenuListItem({
  children,
  testId = "context-menu-list-item",
  onClick,
  isDisabled,
  className,
  ref,
}: {
  children: ReactNode;
  testId?: string;
  onClick?: MouseEventHandler<HTMLButtonElement>;
  isDisabled?: boolean;
  className?: string;
  ref?: Ref<HTMLButtonElement>;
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
