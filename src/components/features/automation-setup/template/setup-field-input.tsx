/*
 * Picks a control for a question by the type of its field and puts it into the common frame. The
 * controls take the same props and report in two steps: `onChange` hands over a value, and
 * `onDone` says that the user is finished with it. Choosing does both at once, while typing calls
 * `onChange` at each change and `onDone` when the field loses focus.
 */
import { useTranslation } from "react-i18next";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type SetupFormValue, toFormValueList, toFormValueString } from "#/manifests/setup-form.ts";
import type { SetupField, SetupFieldOption } from "#/manifests/setup-manifest.ts";
import {
  formControlFieldClassName,
  formControlMultilineFieldClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { SetupFieldFrame } from "./setup-field-frame.tsx";
import { SetupListField } from "./setup-list-field.tsx";
import { SetupRepositoryField } from "./setup-repository-field.tsx";
import { useRepositorySource } from "./use-repository-source.ts";

/**
 * Narrows what the file dialog offers, by ending and by media type.
 */
const ARCHIVE_TYPES = ".tar,.tar.gz,.tgz,application/gzip,application/x-tar";

type SetupFieldInputProps = {
  name: string;
  field: SetupField;
  /**
   * Text, a list or a file, depending on the field. Each control reads it in the form it needs,
   * through the helpers or a check for `File`.
   */
  value: SetupFormValue;
  options: readonly SetupFieldOption[];
  areOptionsLoading: boolean;
  error?: string | undefined;
  onChange: (value: SetupFormValue) => void;
  /** The user has left the field, or has chosen. */
  onDone: () => void;
};

/**
 * The error is left to the frame, so the controls never see it.
 */
type Control = Omit<SetupFieldInputProps, "error">;

function SetupDropdown({ name, field, value, options, areOptionsLoading, ...on }: Control) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // While the profiles load, an empty list means nothing yet: the dropdown is neither disabled nor
  // said to have no profiles.
  const isEmpty = field.type === "llm-profile" && options.length === 0 && !areOptionsLoading;
  const placeholder = isEmpty ? t(I18nKey.MODEL$NO_SAVED_PROFILES) : field.placeholder;
  return (
    <SettingsDropdownInput
      testId={`setup-field-${name}`}
      ariaLabel={field.label}
      items={options.map((option) => ({ key: option.value, label: option.label }))}
      selectedKey={toFormValueString(value) || null}
      isClearable={!field.required}
      isLoading={areOptionsLoading}
      isDisabled={isEmpty}
      required={field.required}
      {...(placeholder && { placeholder })}
      onSelectionChange={(key) => {
        // The value goes first, so that whatever `onDone` starts comes after the answer. A cleared
        // dropdown gives an empty string, not null.
        on.onChange(key ?? "");
        on.onDone();
      }}
    />
  );
}

function SetupRepositories({ name, field, value, onChange, onDone }: Control) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Called before the branches below, because hooks must run in the same order at each render.
  const source = useRepositorySource(field.provider);
  // The template's own placeholder comes before that of the source.
  const placeholder = field.placeholder ?? (source.placeholderKey && t(source.placeholderKey));
  const change = (changed: SetupFormValue) => {
    onChange(changed);
    onDone();
  };
  // Asked before `canList`, since the list field handles both cases itself.
  if (field.multiple) {
    return (
      <SetupListField
        label={field.label}
        values={toFormValueList(value)}
        source={source}
        placeholder={placeholder}
        onChange={change}
      />
    );
  }
  if (!source.canList) {
    // The text input takes its placeholder from the field, so the one found here is put into a
    // copy. The manifest's field stays unchanged.
    const typed = { ...field, ...(placeholder && { placeholder }) };
    // Gets the plain `onChange` and not `change`, which would report the field as done at each
    // keystroke.
    return <SetupTextInput {...{ name, value, onChange, onDone }} field={typed} />;
  }
  return (
    <SetupRepositoryField
      provider={source.provider}
      value={toFormValueString(value)}
      getAddress={source.getAddress}
      placeholder={placeholder}
      onChange={change}
    />
  );
}

function SetupTextInput({
  name,
  field,
  value,
  onChange,
  onDone,
}: Pick<Control, "name" | "field" | "value" | "onChange" | "onDone">) {
  const { type, label, placeholder, required, constraints } = field;
  const attributes = {
    "data-testid": `setup-field-${name}`,
    "aria-label": label,
    "aria-required": required,
    dir: "auto",
    placeholder,
    value: toFormValueString(value),
    onBlur: onDone,
  };
  // These two may take several lines, the rest of the typed ones get a single line.
  if (type === "textarea" || type === "plugin-sources") {
    return (
      <textarea
        {...attributes}
        rows={4}
        onChange={({ target }) => onChange(target.value)}
        className={formControlMultilineFieldClassName}
      />
    );
  }
  // Only numbers get a type and limits. Even they are handed on as text: typing 24 gives "24".
  return (
    <input
      {...attributes}
      {...(type === "number" && { type, min: constraints?.min, max: constraints?.max })}
      onChange={({ target }) => onChange(target.value)}
      className={formControlFieldClassName}
    />
  );
}

function SetupArchiveInput({ name, field, value, onChange, onDone }: Control) {
  return (
    <>
      <input
        type="file"
        data-testid={`setup-field-${name}`}
        aria-label={field.label}
        accept={ARCHIVE_TYPES}
        onChange={({ target }) => {
          // A dialog that ends without a file empties the answer. The input can't be given a file
          // from `value`, so the name is shown below it, which also holds when the form is drawn
          // anew.
          onChange(target.files?.[0] ?? "");
          onDone();
        }}
        className={cn(formControlMultilineFieldClassName, "file:me-3 file:cursor-pointer")}
      />
      {value instanceof File && <bdi className="text-muted text-xs">{value.name}</bdi>}
    </>
  );
}

/**
 * Always a dropdown, even with no options.
 */
const LISTED_TYPES = ["select", "llm-profile"];
/** Typed where the deployment doesn't say what it knows. */
const PERHAPS_LISTED_TYPES = ["timezone", "event-source", "event-type"];

/**
 * Repositories and archives come first, as they have controls of their own. A "timezone" with
 * options becomes a dropdown and without them a text input, as does every type not named here.
 */
function SetupControl(props: Control) {
  const { type } = props.field;
  if (type === "repo-picker") return <SetupRepositories {...props} />;
  if (type === "tarball-upload") return <SetupArchiveInput {...props} />;
  const hasOptions = PERHAPS_LISTED_TYPES.includes(type) && props.options.length > 0;
  if (hasOptions || LISTED_TYPES.includes(type)) return <SetupDropdown {...props} />;
  return <SetupTextInput {...props} />;
}

/** A question of the form, with the control that fits it. */
export function SetupFieldInput({ error, ...props }: SetupFieldInputProps) {
  const { label, required, help } = props.field;
  return (
    <SetupFieldFrame label={label} isRequired={required} help={help} error={error}>
      <SetupControl {...props} />
    </SetupFieldFrame>
  );
}
