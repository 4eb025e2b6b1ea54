/*
 * Draws a text input inside its label, with optional marks, a hint and an error message. The text
 * is held by the caller through `value`, or by the browser from `defaultValue`; both reach the
 * input with the other plain attributes. These are spread first, so what the component sets
 * itself, such as `disabled` and the ARIA attributes, wins over them.
 */
import type { ComponentProps, ReactNode } from "react";
import { formControlSettingsFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { OptionalTag } from "./optional-tag.tsx";

type SettingsInputProps = Pick<
  ComponentProps<"input">,
  | "name"
  | "dir"
  | "autoComplete"
  | "type"
  | "placeholder"
  | "title"
  | "pattern"
  | "minLength"
  | "maxLength"
  | "min"
  | "max"
  | "step"
  | "required"
  | "readOnly"
  | "onKeyDown"
  | "onBlur"
  | "ref"
> & {
  testId?: string;
  label?: ReactNode;
  labelClassName?: string;
  defaultValue?: string;
  value?: string;
  /**
   * Gets the text itself, not the event, and a string even where `type` is "number".
   */
  onChange?: (value: string) => void;
  isDisabled?: boolean;
  /** Stands before the label. */
  startContent?: ReactNode;
  /**
   * Only draws the asterisk, which screen readers skip; `required` is what makes the browser check
   * the field.
   */
  showRequiredTag?: boolean;
  showOptionalTag?: boolean;
  /**
   * Stands inside the label, so it becomes part of the field's accessible name unless `ariaLabel`
   * is set.
   */
  hint?: ReactNode;
  /**
   * While it is set, the field counts as invalid whatever `ariaInvalid` says.
   */
  error?: ReactNode;
  ariaLabel?: string;
  /**
   * Gives way to the error's id while an error is shown and there is a `testId`.
   */
  ariaDescribedBy?: string;
  ariaInvalid?: boolean;
  className?: string;
  inputClassName?: string;
};

/** A labelled field of one line. */
export function SettingsInput({
  testId,
  label,
  labelClassName,
  onChange,
  isDisabled,
  startContent,
  showRequiredTag,
  showOptionalTag,
  hint,
  error,
  ariaLabel,
  ariaDescribedBy,
  ariaInvalid,
  className,
  inputClassName,
  ...attributes
}: SettingsInputProps) {
  // A `testId` of "email" gives "email-error", which ties the input to the message. The id has to
  // be unique in the document, and so has the `testId`.
  const errorId = error && testId ? `${testId}-error` : undefined;
  return (
    <label className={cn("flex w-full min-w-0 flex-col gap-2.5", className)}>
      <div className="flex items-center gap-2">
        {startContent}
        <span className={cn("text-sm", labelClassName)}>{label}</span>
        {showRequiredTag && (
          <span className="text-danger text-sm leading-none" aria-hidden="true">
            *
          </span>
        )}
        {showOptionalTag && <OptionalTag />}
        {hint && (
          <span className="text-muted min-w-0 text-xs" data-testid={testId && `${testId}-hint`}>
            {hint}
          </span>
        )}
      </div>
      <input
        {...attributes}
        data-testid={testId}
        disabled={isDisabled}
        onChange={(event) => onChange?.(event.target.value)}
        aria-label={ariaLabel}
        aria-describedby={errorId ?? ariaDescribedBy}
        aria-invalid={error ? true : ariaInvalid}
        className={cn(
          formControlSettingsFieldClassName,
          "disabled:border-border-subtle disabled:bg-surface-raised",
          error && "border-danger",
          inputClassName,
        )}
      />
      {error && (
        <p id={errorId} role="alert" data-testid={errorId} className="text-danger -mt-1 text-xs">
          {error}
        </p>
      )}
    </label>
  );
}
