/*
 * Draws the labelled controls of the setup form: a line of text, a text area and a select. They
 * keep no state of their own. What they show comes from the form's values, and a change goes to
 * form.edit as a patch with that single field, after which the new value returns through the form.
 * A ring marks the field in which the agent is writing, and a small sign follows once its value is
 * complete.
 */
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationFormField } from "#/utils/automation-setup/form-fields.ts";
import {
  formControlFieldClassName,
  formControlMultilineFieldClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { SetupForm } from "./use-setup-form.ts";

/** Shows where the agent is writing. */
export const getStreamingClassName = ({ streamingField }: SetupForm, field: AutomationFormField) =>
  streamingField === field && "ring-info/60 rounded-lg ring-2";

/** Says which values the agent has written. */
export function AgentMark({ form, field }: { form: SetupForm; field: AutomationFormField }) {
  // isByAgent stays false while the value is still held back or running in, so the ring and this
  // mark don't appear on a field together.
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const label = t(I18nKey.AUTOMATION_SETUP$FILLED_BY_VELQUIN);
  return (
    form.isByAgent(field) && (
      <span role="img" aria-label={label} title={label} className="text-muted ms-1.5 text-xs">
        ✦
      </span>
    )
  );
}

type SetupFieldProps = {
  form: SetupForm;
  /**
   * Maps each field name to itself if its value is a string and to never if not, then collects
   * what is left into a union. A field with another type of value is thus refused at compile time,
   * as these controls read and write plain strings.
   */
  field: {
    [Field in AutomationFormField]: SetupForm["values"][Field] extends string ? Field : never;
  }[AutomationFormField];
  label: string;
  placeholder?: string;
  error?: string;
  isReadOnly?: boolean;
};

/**
 * An undefined or empty text shows nothing. The alert role makes screen readers announce an error
 * as it appears.
 */
const FieldError = ({ text }: { text: string | undefined }) =>
  text && (
    <span role="alert" className="text-danger text-xs">
      {text}
    </span>
  );

/** A line of text of the form. */
export function SetupTextField({
  form,
  field,
  label,
  placeholder,
  error,
  isReadOnly,
  isCode = false,
}: SetupFieldProps & { isCode?: boolean }) {
  // Code is written left to right even when the page runs the other way. Other text gets no
  // direction here and takes that of its surroundings.
  return (
    <SettingsInput
      type="text"
      testId={`setup-${field}`}
      label={
        <>
          {label}
          <AgentMark form={form} field={field} />
        </>
      }
      dir={isCode ? "ltr" : undefined}
      value={form.values[field]}
      onChange={(value) => form.edit({ [field]: value })}
      placeholder={placeholder}
      error={error}
      readOnly={isReadOnly}
      className={cn(getStreamingClassName(form, field))}
      inputClassName={isReadOnly ? "border-border-subtle bg-surface-raised" : undefined}
    />
  );
}

/** A text of several lines, as high as the user makes it. */
export function SetupTextArea({
  form,
  field,
  label,
  placeholder,
  error,
  isLabelHidden = false,
  isCode = false,
  isReadOnly,
  className,
}: SetupFieldProps & {
  /**
   * Hides the label from the eye only, together with the agent's mark inside it. Screen readers
   * still find both.
   */
  isLabelHidden?: boolean;
  /**
   * Turns off the spell check, sets a monospaced font and fixes the direction to left to right.
   * Without it, the direction follows the text itself.
   */
  isCode?: boolean;
  /**
   * Goes to the text area itself, whereas the select's className goes to the label around it.
   */
  className: string;
}) {
  return (
    <label className={cn("flex min-w-0 flex-col gap-2.5", getStreamingClassName(form, field))}>
      <span className={cn("text-sm", isLabelHidden && "sr-only")}>
        {label}
        <AgentMark form={form} field={field} />
      </span>
      <textarea
        data-testid={`setup-${field}`}
        value={form.values[field]}
        onChange={({ target }) => form.edit({ [field]: target.value })}
        placeholder={placeholder}
        readOnly={isReadOnly}
        spellCheck={!isCode}
        dir={isCode ? "ltr" : "auto"}
        aria-invalid={error ? true : undefined}
        className={cn(
          formControlMultilineFieldClassName,
          "field-sizing-content resize-y",
          isCode && "font-mono text-xs",
          className,
        )}
      />
      <FieldError text={error} />
    </label>
  );
}

/** One of a few values. */
export function SetupSelect<Field extends SetupFieldProps["field"]>({
  form,
  field,
  label,
  options,
  value = form.values[field],
  error,
  className,
}: {
  form: SetupForm;
  /**
   * Inferred from the field that is passed, so the options can only hold values which that field
   * allows. The browser hands back a plain string, and the options are what keeps it within those
   * values.
   */
  field: Field;
  label: string;
  options: readonly { value: SetupForm["values"][Field]; label: string; isDisabled?: boolean }[];
  /** What the form's own value stands for. */
  value?: SetupForm["values"][Field];
  error?: string;
  className?: string;
}) {
  // The value shown may be another than the form's own, but a choice is still written to the
  // field. Each option's value is also its key, so no two options may share one.
  return (
    <label
      className={cn("flex min-w-0 flex-col gap-2.5", getStreamingClassName(form, field), className)}
    >
      <span className="text-sm">
        {label}
        <AgentMark form={form} field={field} />
      </span>
      <select
        data-testid={`setup-${field}`}
        value={value}
        onChange={({ target }) => form.edit({ [field]: target.value })}
        aria-invalid={error ? true : undefined}
        className={cn(formControlFieldClassName, "cursor-pointer")}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value} disabled={option.isDisabled}>
            {option.label}
          </option>
        ))}
      </select>
      <FieldError text={error} />
    </label>
  );
}
