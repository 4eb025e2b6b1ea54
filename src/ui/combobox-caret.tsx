/*
 * Draws the caret that shows whether a list is open, as a bare icon, a turning icon or a complete
 * button. Both turning forms rotate by half a turn from the same `isOpen` flag and share one
 * transition class. The class names are exported too, for controls that render their own button.
 */
import type { ComponentProps } from "react";
import { formControlTransformTransitionClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

export const comboboxCaretButtonClassName = cn(
  "inline-flex h-auto w-auto min-w-0 shrink-0 cursor-pointer items-center justify-center rounded-none bg-transparent px-1 text-base outline-none",
  formControlTransformTransitionClassName,
);

/**
 * The "!" makes these rules important, so the background stays transparent even while the control
 * marks itself as hovered.
 */
export const autocompleteSelectorButtonClassName = cn(
  comboboxCaretButtonClassName,
  "!rounded-none !bg-transparent data-[hover=true]:!bg-transparent",
);

/**
 * Sized in em and stroked in `currentColor`, so it follows the font size and text colour around
 * it. It is hidden from screen readers, so the surrounding control has to carry the label.
 */
export function ComboboxCaretIcon({ className }: { className?: string }) {
  return (
    <svg
      viewBox="0 0 24 24"
      width="1em"
      height="1em"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      focusable="false"
      role="presentation"
      className={className}
    >
      <path d="m6 9 6 6 6-6" />
    </svg>
  );
}

/** For a button that opens something itself. */
export function ComboboxCaret({ isOpen, className }: { isOpen: boolean; className?: string }) {
  // The path points down; half a turn makes it point up while open.
  return (
    <ComboboxCaretIcon
      className={cn(
        "shrink-0",
        formControlTransformTransitionClassName,
        isOpen && "rotate-180",
        className,
      )}
    />
  );
}

/**
 * `isOpen` is taken out of the attributes so that it doesn't reach the DOM element.
 */
export function ComboboxCaretButton({
  isOpen,
  disabled,
  children,
  className,
  ...attributes
}: ComponentProps<"button"> & { isOpen: boolean }) {
  // `type` comes after the spread, so a caller can't turn this into a submit button. The whole
  // button rotates, including children passed in place of the icon.
  return (
    <button
      {...attributes}
      type="button"
      disabled={disabled}
      className={cn(
        comboboxCaretButtonClassName,
        isOpen && "rotate-180",
        disabled && "cursor-not-allowed opacity-60",
        className,
      )}
    >
      {children ?? <ComboboxCaretIcon />}
    </button>
  );
}
