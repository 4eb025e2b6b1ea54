/*
 * Provides the icon button of the files toolbar, whose one label serves as both tooltip and
 * accessible name.
 */
import type { ComponentProps } from "react";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * Exported so that a link can look like these buttons.
 */
export const toolbarButtonClassName =
  "text-muted hover:bg-interactive-hover hover:text-contrast flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md disabled:cursor-not-allowed disabled:opacity-50 pointer-coarse:size-11 [&>svg]:size-4";

/**
 * Callers can't pass "type": it is fixed to "button", which never submits a surrounding form.
 */
type ToolbarButtonProps = Omit<ComponentProps<"button">, "aria-label" | "type"> & { label: string };

/** An icon that does something to the files. */
export function ToolbarButton({ label, className, ...attributes }: ToolbarButtonProps) {
  return (
    <StyledTooltip content={label} placement="bottom">
      <button
        {...attributes}
        type="button"
        aria-label={label}
        className={cn(toolbarButtonClassName, className)}
      />
    </StyledTooltip>
  );
}
