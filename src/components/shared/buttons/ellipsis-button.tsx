import type { MouseEventHandler, Ref } from "react";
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
  ref,
}: {
  onClick: MouseEventHandler<HTMLButtonElement>;
  className?: string;
  iconClassName?: string;
  ariaLabel?: string;
  testId?: string;
  ref?: Ref<HTMLButtonElement>;
}) {
  return (
    <button
      ref={ref}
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
