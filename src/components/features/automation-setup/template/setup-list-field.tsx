/*
 * Keeps a list of repositories without duplicates, which the parent owns; only the text being
 * typed is held here. Entries come from the repository field where the source can list them, and
 * otherwise from a text input with a button. Both ways end in `add`, which hands the parent a new
 * list instead of changing the old one.
 */
import { X } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { SetupRepositoryField } from "./setup-repository-field.tsx";
import type { useRepositorySource } from "./use-repository-source.ts";

type SetupListFieldProps = {
  /**
   * Names the text input for screen readers. The repository field doesn't get it.
   */
  label: string;
  values: readonly string[];
  source: ReturnType<typeof useRepositorySource>;
  placeholder?: string | undefined;
  onChange: (values: string[]) => void;
};

/** Several repositories: chosen from the user's own, or typed one after the other. */
export function SetupListField({
  label,
  values,
  source,
  placeholder,
  onChange,
}: SetupListFieldProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // What is typed but not yet added, so it isn't among the values until `add` has run.
  const [text, setText] = useState("");

  function add(value: string): void {
    const added = value.trim();
    // Each value is also the key of its row and the means to remove it, so it may occur only once.
    // With "a/b" in the list, typing " a/b " adds nothing and just clears the input.
    if (added && !values.includes(added)) onChange([...values, added]);
    // Enter, the button and leaving the input all call this. Once the text is cleared, a later one
    // of them finds nothing to add: after Enter, leaving the input does no more.
    setText("");
  }

  return (
    <>
      {values.length > 0 && (
        <ul className="flex flex-col gap-1">
          {values.map((value) => (
            <li
              key={value}
              className="bg-surface-raised flex items-center gap-2 rounded-md px-3 py-1"
            >
              <bdi className="min-w-0 flex-1 truncate">{value}</bdi>
              <button
                type="button"
                aria-label={t(I18nKey.COMMON$REMOVE_NAMED, { name: value })}
                onClick={() => onChange(values.filter((other) => other !== value))}
                className="text-muted hover:text-contrast flex size-6 shrink-0 cursor-pointer items-center justify-center"
              >
                <X className="size-4" aria-hidden />
              </button>
            </li>
          ))}
        </ul>
      )}
      {source.canList ? (
        <SetupRepositoryField
          provider={source.provider}
          value=""
          getAddress={source.getAddress}
          placeholder={placeholder}
          onChange={add}
        />
      ) : (
        <div className="flex gap-2">
          <input
            aria-label={label}
            value={text}
            placeholder={placeholder}
            onChange={({ target }) => setText(target.value)}
            onBlur={() => add(text)}
            onKeyDown={(event) => {
              // While an input method is composing, Enter accepts its suggestion and must not add
              // half a word.
              if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
              // Enter in a text input would otherwise submit the form around it.
              event.preventDefault();
              add(text);
            }}
            className={formControlFieldClassName}
          />
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={!text.trim()}
            onClick={() => add(text)}
          >
            {t(I18nKey.BUTTON$ADD)}
          </BrandButton>
        </div>
      )}
    </>
  );
}
