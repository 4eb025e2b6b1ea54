/*
 * Wraps a native button in the shared form control look plus the colours of a variant. Props with
 * a name of their own here are translated to their attributes, and the rest reach the button
 * unchanged.
 */
import type { MouseEventHandler, ReactNode, Ref } from "react";
import { formControlButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * The keys are also the allowed values of `variant`, so a new entry here extends the prop's type.
 */
const VARIANT_CLASS = {
  primary:
    "bg-primary text-on-accent hover:opacity-80 disabled:bg-interactive-hover disabled:text-muted disabled:opacity-100",
  secondary: "border border-control bg-base-secondary text-contrast hover:bg-surface-raised",
  tertiary: "bg-interactive-hover text-contrast hover:opacity-80",
  danger: "bg-feedback-error text-contrast-foreground hover:bg-feedback-error/90",
  "ghost-danger":
    "h-auto min-h-0 bg-transparent px-0 font-normal text-feedback-error underline hover:no-underline",
};

type BrandButtonProps = {
  variant: keyof typeof VARIANT_CLASS;
  /**
   * Required, because a button without a type submits the form around it.
   */
  type: "button" | "submit";
  /** The id of the form that it submits, where that doesn't contain it. */
  form?: string;
  /**
   * Sets the native attribute, which blocks clicks and focus. `aria-disabled` only announces the
   * state: `onClick` still runs.
   */
  isDisabled?: boolean;
  onClick?: MouseEventHandler<HTMLButtonElement>;
  children?: ReactNode;
  /** Shown before the label: an icon, or a spinner while the action runs. */
  startContent?: ReactNode;
  /**
   * Comes last in `cn`, after the shared and the variant's classes.
   */
  className?: string;
  testId?: string;
  name?: string;
  ariaLabel?: string;
  "aria-busy"?: boolean;
  "aria-disabled"?: boolean;
  "aria-describedby"?: string;
  "aria-haspopup"?: "menu" | "dialog" | "listbox" | boolean;
  "aria-expanded"?: boolean;
  "aria-pressed"?: boolean;
  ref?: Ref<HTMLButtonElement>;
};

/** The action button of every form and dialog. */
export function BrandButton({
  variant,
  isDisabled,
  children,
  startContent,
  className,
  testId,
  ariaLabel,
  ...attributes
}: BrandButtonProps) {
  return (
    <button
      {...attributes}
      data-testid={testId}
      aria-label={ariaLabel}
      disabled={isDisabled}
      className={cn(formControlButtonClassName, VARIANT_CLASS[variant], className)}
    >
      {startContent}
      {children}
    </button>
  );
}
