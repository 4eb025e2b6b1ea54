/*
 * Draws a button with three vertical dots and leaves the menu itself to the caller, who handles
 * the click and passes the ARIA state. Only the picked button attributes are accepted.
 */
import type { ComponentProps, MouseEventHandler } from "react";
import { SvgThreeDotsVertical } from "#/icons/three-dots-vertical.tsx";
import {
  formControlMutedHoverClassName,
  formControlTransitionClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

/** Opens the menu of a row or card. */
export function EllipsisButton({
  onClick,
  className,
  iconClassName,
  ariaLabel,
  testId = "ellipsis-button",
  ...attributes
}: Pick<
  ComponentProps<"button">,
  | "ref"
  | "id"
  | "title"
  | "tabIndex"
  | "className"
  | "aria-expanded"
  | "aria-haspopup"
  | "onFocus"
  | "onPointerEnter"
> & {
  onClick: MouseEventHandler<HTMLButtonElement>;
  /**
   * Replaces the default `h-4 w-4` instead of adding to it, so it has to bring a size along.
   */
  iconClassName?: string;
  /**
   * The icon is hidden from screen readers, so without this or a `title` the button has no name.
   */
  ariaLabel?: string;
  testId?: string;
}) {
  return (
    <button
      {...attributes}
      type="button"
      data-testid={testId}
      aria-label={ariaLabel}
      onClick={onClick}
      className={cn(
        "cursor-pointer rounded-md p-1",
        formControlTransitionClassName,
        "text-muted",
        formControlMutedHoverClassName,
        "flex items-center justify-center",
        className,
      )}
    >
      <SvgThreeDotsVertical className={iconClassName || "h-4 w-4"} aria-hidden />
    </button>
  );
}
