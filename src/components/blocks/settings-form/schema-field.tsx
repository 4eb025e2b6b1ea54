/*
 * Turns one schema field and its current value into a control with label, help and change handler.
 * SchemaField picks the component, and useFieldControl gives each of them the same test id, name
 * and label. Values come from the caller and edits go straight back through onChange, so nothing
 * is stored or parsed here. Text, JSON and dropdown edits are reported as strings, even when the
 * field is a number.
 */
import type { SettingsField } from "@velquin/agent-server-client";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { OptionalTag } from "#/components/shared/inputs/optional-tag.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  formControlMultilineFieldClassName,
  formControlSwitchDescriptionClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  resolveSchemaChoiceLabel,
  resolveSchemaFieldLabel,
} from "#/utils/settings-schema/field-texts.ts";
import { editSecret, type FormValue } from "#/utils/settings-schema/field-values.ts";
import {
  getSettingsFieldConstraints,
  isChoiceField,
} from "#/utils/settings-schema/settings-fields.ts";
import { FieldHelp } from "./field-help.tsx";

type SchemaFieldProps = {
  field: SettingsField;
  value: FormValue | undefined;
  isDisabled: boolean;
  onChange: (value: FormValue) => void;
};

/** What all controls take; each field is known by the same name wherever it is drawn. */
function useFieldControl({ field, isDisabled }: SchemaFieldProps) {
  // This is a hook, so the components below must call it on every render. SchemaField calls no
  // hooks itself, which is why it may return early.
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return {
    testId: `sdk-settings-${field.key}`,
    name: field.key,
    label: resolveSchemaFieldLabel(t, field.key, field.label),
    isDisabled,
  };
}

/** One field of a settings schema, as the control that its type calls for. */
export function SchemaField(props: SchemaFieldProps) {
  const { field } = props;
  // Asked before value_type, so a field that counts as a choice gets the dropdown whatever its
  // type is.
  if (isChoiceField(field)) return <ChoiceField {...props} />;
  switch (field.value_type) {
    case "boolean":
      return <SwitchField {...props} />;
    case "array":
    case "object":
      return <JsonField {...props} />;
    default:
      // Strings, integers and other numbers all end here; getInputType tells them apart.
      return <TextField {...props} />;
  }
}

function SwitchField(props: SchemaFieldProps) {
  const { field, value, onChange } = props;
  // The label is taken out because the switch expects it as its content, not as a prop.
  const { label, ...control } = useFieldControl(props);
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsSwitch {...control} isToggled={Boolean(value)} onToggle={onChange}>
        {label}
      </SettingsSwitch>
      <div className={cn("flex flex-col gap-1.5", formControlSwitchDescriptionClassName)}>
        <FieldHelp field={field} />
      </div>
    </div>
  );
}

function ChoiceField(props: SchemaFieldProps) {
  const { field, value, onChange } = props;
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Dropdown keys must be strings, so a choice of 5 gets the key "5", and "5" is what onChange
  // reports. The list is rebuilt only when the field or the language function changes.
  const items = useMemo(
    () =>
      field.choices.map((choice) => ({
        key: String(choice.value),
        label: resolveSchemaChoiceLabel(t, field.key, choice.value, choice.label),
      })),
    [field, t],
  );
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsDropdownInput
        {...useFieldControl(props)}
        items={items}
        selectedKey={value ? String(value) : null}
        isClearable={!field.required}
        showOptionalTag={!field.required}
        required={field.required}
        onSelectionChange={(key) => onChange(key ?? "")}
      />
      <FieldHelp field={field} />
    </div>
  );
}

function JsonField(props: SchemaFieldProps) {
  // The value is the JSON as text. It isn't parsed on the way, so half-typed JSON such as "[1,"
  // can stay in the form while the user goes on typing.
  const { field, value, onChange } = props;
  const { testId, name, label, isDisabled } = useFieldControl(props);
  return (
    <div className="flex flex-col gap-1.5">
      <label className="flex flex-col gap-2.5">
        <span className="flex items-center gap-2 text-sm">
          {label}
          {!field.required && <OptionalTag />}
        </span>
        <textarea
          data-testid={testId}
          name={name}
          value={String(value ?? "")}
          required={field.required}
          disabled={isDisabled}
          onChange={(event) => onChange(event.target.value)}
          rows={6}
          spellCheck={false}
          className={cn(formControlMultilineFieldClassName, "font-mono")}
        />
      </label>
      <FieldHelp field={field} />
    </div>
  );
}

function getInputType({ key, secret, value_type }: SettingsField): string {
  // Tested first, so that a secret is masked whatever its value type.
  if (secret) return "password";
  if (value_type === "integer" || value_type === "number") return "number";
  // A key such as "llm.base_url" gets a url input, for which browsers have their own check.
  return key.endsWith("url") ? "url" : "text";
}

function TextField(props: SchemaFieldProps) {
  // A field without a value yet shows as empty, which keeps the input controlled from its first
  // render.
  const { field, value = "", onChange } = props;
  // The text as it was before the edit. For a secret, editSecret needs it beside the newly typed
  // text to work out the new value.
  const text = String(value);
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsInput
        {...useFieldControl(props)}
        {...getSettingsFieldConstraints(field.key)}
        type={getInputType(field)}
        value={text}
        required={field.required}
        showOptionalTag={!field.required}
        onChange={(typed) => onChange(field.secret ? editSecret(text, typed) : typed)}
      />
      <FieldHelp field={field} />
    </div>
  );
}
