/*
 * Provides two translated form fields: a dropdown for one choice out of a few, and a text area for
 * entries on separate lines. The caller holds the state of the dropdown and learns of changes
 * through `onChange`. The text area keeps its own text after `defaultValue`, so a form reads it
 * under its `name`, as one string that is still to be split into lines.
 */
import { type ComponentProps, useId } from "react";
import { useTranslation } from "react-i18next";
import { OptionalTag } from "#/components/shared/inputs/optional-tag.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import type { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * `Key` is the union of the allowed keys, so a choice with an unknown key does not compile.
 */
export type Choices<Key extends string> = readonly { key: Key; label: I18nKey }[];

/** One of a few things, each of which may have fields of its own. */
export function Choice<Key extends string>({
  choices,
  selectedKey,
  onChange,
  label,
  ...props
}: {
  choices: Choices<Key>;
  selectedKey: Key;
  onChange: (key: Key) => void;
  label: I18nKey;
  name: string;
  testId: string;
  /** Shown for a key that is none of the choices. */
  placeholder?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsDropdownInput
      {...props}
      label={t(label)}
      items={choices.map((choice) => ({ key: choice.key, label: t(choice.label) }))}
      selectedKey={selectedKey}
      isClearable={false}
      onSelectionChange={(key) => {
        // Looking the key up among the choices turns it back into a `Key` without a cast; one that
        // matches none is ignored, and `onChange` is not called.
        const chosen = choices.find((choice) => choice.key === key);
        if (chosen) onChange(chosen.key);
      }}
    />
  );
}

/** A field of several lines, each of which is an entry. */
export function LinesField({
  label,
  help,
  testId,
  isOptional = false,
  ...attributes
}: Pick<ComponentProps<"textarea">, "name" | "rows" | "placeholder" | "defaultValue"> & {
  label: I18nKey;
  help?: I18nKey;
  testId: string;
  /**
   * Only shows the tag; it has no effect on whether the field may be left empty.
   */
  isOptional?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Unique for each field, so several on one page don't share a help text. It is created even
  // without `help`, as hooks must run on every render.
  const helpId = useId();
  // The help stands outside the label, so it does not become part of the field's name;
  // `aria-describedby` ties it to the text area as a description.
  return (
    <div className="flex flex-col gap-1.5">
      <label className="flex flex-col gap-2.5">
        <span className="flex items-center gap-2 text-sm">
          {t(label)}
          {isOptional && <OptionalTag />}
        </span>
        <textarea
          {...attributes}
          data-testid={testId}
          spellCheck={false}
          autoCapitalize="none"
          autoComplete="off"
          aria-describedby={help && helpId}
          className={cn(formControlMultilineFieldClassName, "resize-y font-mono")}
        />
      </label>
      {help && (
        <p id={helpId} className="text-muted text-xs">
          {t(help)}
        </p>
      )}
    </div>
  );
}
