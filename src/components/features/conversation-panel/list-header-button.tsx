/*
 * Draws an icon button with a tooltip for a menu that the caller owns. The button keeps no state:
 * a click only calls `onClick`, and the caller answers with a new `isMenuOpen`, which sets the
 * highlight, the expanded state for screen readers and whether the tooltip may show.
 */
import type { LucideIcon } from "lucide-react";
import type { RefObject } from "react";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type ListHeaderButtonProps = {
  /**
   * Gives the caller the button element itself, not the tooltip around it.
   */
  ref: RefObject<HTMLButtonElement | null>;
  testId?: string;
  /**
   * Serves as tooltip and as accessible name, since the icon is hidden from screen readers.
   */
  label: string;
  icon: LucideIcon;
  isMenuOpen: boolean;
  disabled?: boolean;
  onClick: () => void;
};

/** Opens a menu from the header of the conversation list. */
export function ListHeaderButton({
  ref,
  testId,
  label,
  icon: Icon,
  isMenuOpen,
  disabled,
  onClick,
}: ListHeaderButtonProps) {
  // The tooltip is off while the menu is open, so that the two don't overlap below the button.
  return (
    <StyledTooltip content={label} placement="bottom" isDisabled={isMenuOpen}>
      <button
        ref={ref}
        type="button"
        data-testid={testId}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={isMenuOpen}
        disabled={disabled}
        onClick={onClick}
        className={cn(
          formControlMutedIconButtonClassName,
          "size-7 shrink-0 rounded-md disabled:cursor-not-allowed disabled:opacity-50",
          isMenuOpen && "bg-contrast/10 text-contrast",
        )}
      >
        <Icon className="size-4" aria-hidden />
      </button>
    </StyledTooltip>
  );
}
