/*
 * Shows one parameter of a plugin with the control that suits it: a list of choices, a checkbox, a
 * number, several lines or one line of text. The plugin's own description of the field decides,
 * and without one the type of the present value does. Each control reports its change through the
 * same callback, where undefined means unset. Text that a single line might not show in full is
 * repeated below its input.
 */
import { type ReactNode, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { RevealedBlock } from "#/components/shared/revealed-block.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  formControlFieldClassName,
  formControlMultilineFieldClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import type { PluginSchemaField, PluginValue } from "#/utils/extensions/read-plugin-preflight.ts";

/** What a field of one line shows whole, with nothing hidden. */
const PLAIN_TEXT = /^[ -~]{0,40}$/;

/**
 * Strings stay as they are, without the quotes that JSON would add. Other values become JSON, so 3
 * reads "3" and a list [1] reads "[1]", while null and undefined give an empty text.
 */
function toText(value: unknown): string {
  if (typeof value === "string") return value;
  return value == null ? "" : JSON.stringify(value);
}

type PluginParameterFieldProps = {
  name: string;
  /** What the plugin says of it. */
  field: PluginSchemaField | undefined;
  value: unknown;
  /** Without a value, the parameter is unset. */
  onChange: (value?: PluginValue) => void;
};

export function PluginParameterField({ name, field, value, onChange }: PluginParameterFieldProps) {
  const id = useId();
  // An emptied field stays what it was.
  const [type] = useState(field?.type ?? typeof value);
  const label = (
    <>
      <RevealedText>{field?.label ?? name}</RevealedText>
      {field?.isRequired && " *"}
    </>
  );
  const text = toText(value);
  const help = field?.helpText && (
    <p id={`${id}-help`} className="text-muted text-xs wrap-anywhere">
      <RevealedText>{field.helpText}</RevealedText>
    </p>
  );
  // Spread into a control, so that the attribute is missing altogether when there is no help text
  // to point at.
  const describedBy = help ? { "aria-describedby": `${id}-help` } : {};

  // Comes before the checks of the type, because a boolean or a number may have choices too. The
  // defaults follow the same rule: a boolean with choices does not start as false.
  if (field?.choices) {
    return (
      <LabelledField id={id} label={label} help={help}>
        <ChoiceList
          {...describedBy}
          id={id}
          choices={field.choices}
          isRequired={field.isRequired}
          text={text}
          onChange={onChange}
        />
      </LabelledField>
    );
  }
  if (type === "boolean") {
    return (
      <label className="flex w-fit cursor-pointer items-center gap-2 text-sm wrap-anywhere">
        <input
          type="checkbox"
          checked={value === true}
          onChange={({ target }) => onChange(target.checked)}
        />
        <span>{label}</span>
      </label>
    );
  }
  if (type === "number" || type === "integer") {
    const isWhole = type === "integer";
    // What cannot be read as a number counts as 0, so NaN, which JSON would write as null, is
    // never passed on.
    const parse = (typed: string) => Number.parseFloat(typed) || 0;
    return (
      <SettingsInput
        label={label}
        labelClassName="wrap-anywhere"
        type="number"
        step={isWhole ? 1 : "any"}
        defaultValue={text}
        onChange={(typed) => {
          // An empty box has to be caught before parsing, which would turn it into 0. For a whole
          // number the fraction is cut off, not rounded: 2.7 gives 2 and -2.7 gives -2.
          if (typed === "") onChange();
          else onChange(isWhole ? Math.trunc(parse(typed)) : parse(typed));
        }}
      />
    );
  }
  // An emptied box reports an empty string here, not undefined; the check for required fields
  // treats both as empty.
  if (field?.isMultiline) {
    return (
      <LabelledField id={id} label={label} help={help}>
        <textarea
          {...describedBy}
          id={id}
          rows={4}
          dir="auto"
          defaultValue={text}
          onChange={({ target }) => onChange(target.value)}
          className={cn(formControlMultilineFieldClassName, "font-mono")}
        />
      </LabelledField>
    );
  }
  // Up to 40 printable ASCII characters are plain. A longer text, a line break or a single "é"
  // brings up the block below, which follows the value as it changes.
  const isPlain = PLAIN_TEXT.test(text);
  // Both ids may apply at once, joined by a space as aria-describedby expects. If neither does,
  // the text is empty and the attribute is left out.
  const descriptions = [help && `${id}-help`, !isPlain && id].filter(Boolean).join(" ");
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsInput
        label={label}
        labelClassName="wrap-anywhere"
        type="text"
        dir="auto"
        defaultValue={text}
        {...(descriptions && { ariaDescribedBy: descriptions })}
        onChange={onChange}
      />
      {help}
      {!isPlain && (
        <div id={id} className="text-xs">
          <RevealedBlock>{text}</RevealedBlock>
        </div>
      )}
    </div>
  );
}

type LabelledFieldProps = { id: string; label: ReactNode; help: ReactNode; children: ReactNode };

/**
 * The label finds its control by id alone, so the child has to carry the same id.
 */
const LabelledField = ({ id, label, help, children }: LabelledFieldProps) => (
  <div className="flex flex-col gap-1.5">
    <label htmlFor={id} className="mb-1 text-sm wrap-anywhere">
      {label}
    </label>
    {children}
    {help}
  </div>
);

type ChoiceListProps = {
  id: string;
  "aria-describedby"?: string;
  choices: PluginValue[];
  isRequired: boolean;
  /** Of the present value. */
  text: string;
  onChange: (value?: PluginValue) => void;
};

/**
 * The id and the description are not read here but pass through the rest of the props to the
 * select.
 */
function ChoiceList({ choices, isRequired, text, onChange, ...attributes }: ChoiceListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A select knows only strings, so choices are compared as text. With choices 1 and 2, a present
  // value of 5 is foreign: it gets a disabled option of its own, or the list would not show what
  // is really set.
  const isForeign = text !== "" && !choices.some((choice) => String(choice) === text);
  // Looks the choice up again, so that the number 2 is reported and not the text "2". The option
  // for no choice matches none of the others, which gives undefined and unsets the parameter.
  return (
    <select
      {...attributes}
      value={text}
      onChange={({ target }) => onChange(choices.find((choice) => String(choice) === target.value))}
      className={formControlFieldClassName}
    >
      {isForeign ? (
        <option value={text} disabled>
          {t(I18nKey.LAUNCH$CURRENT_VALUE, { value: text })}
        </option>
      ) : (
        // Without a first one that says so, the list would show a choice that nobody has made.
        (!isRequired || text === "") && (
          <option value="" disabled={isRequired}>
            {t(I18nKey.LAUNCH$CHOOSE_VALUE)}
          </option>
        )
      )}
      {choices.map((choice) => (
        <option key={String(choice)} value={String(choice)}>
          {String(choice)}
        </option>
      ))}
    </select>
  );
}
