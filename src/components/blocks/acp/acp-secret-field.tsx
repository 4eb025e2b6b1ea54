/*
 * Renders one credential as a labelled input with a hint below it. Multiline credentials get a
 * textarea, others the shared settings input, and both are controlled by the caller through value
 * and onChange. The credential's own name serves as label and form name, untranslated.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { OptionalTag } from "#/components/shared/inputs/optional-tag.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AcpCredentialField } from "#/utils/acp/credentials.ts";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type AcpSecretFieldProps = {
  /**
   * The field's secret flag picks the password type for the one-line input, with "new-password" to
   * keep browsers from filling in a saved login.
   */
  field: AcpCredentialField;
  value: string;
  /**
   * Gets the bare text. The textarea has to take it out of its event first, while SettingsInput is
   * given the callback directly.
   */
  onChange: (text: string) => void;
  /** A stored value exists. It is never shown. */
  alreadySet: boolean;
  /**
   * Set on the input itself, not on the box around it.
   */
  testId: string;
  showOptionalTag: boolean;
};

export function AcpSecretField({
  field: { name, secret, multiline, hint_key, hint_values },
  value,
  onChange,
  alreadySet,
  testId,
  showOptionalTag,
}: AcpSecretFieldProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the hint to the input through aria-describedby. It is unique for each instance, so
  // several fields can stand on one page.
  const hintId = useId();
  // Only the placeholder tells of a stored value. The input stays empty then, so an empty value
  // doesn't mean that nothing is set.
  const placeholder = alreadySet ? t(I18nKey.ONBOARDING$ACP_SECRET_ALREADY_SET) : "";
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      {multiline ? (
        <label className="flex min-w-0 flex-col gap-2.5">
          <span className="flex flex-wrap items-center gap-2 text-sm">
            <span className="font-mono break-all">{name}</span>
            {showOptionalTag && <OptionalTag />}
          </span>
          <textarea
            name={name}
            data-testid={testId}
            rows={4}
            spellCheck={false}
            autoCapitalize="none"
            autoComplete="off"
            autoCorrect="off"
            placeholder={placeholder}
            aria-describedby={hintId}
            value={value}
            onChange={(event) => onChange(event.target.value)}
            className={cn(formControlMultilineFieldClassName, "font-mono text-xs")}
          />
        </label>
      ) : (
        <SettingsInput
          testId={testId}
          name={name}
          label={name}
          labelClassName="font-mono break-all"
          type={secret ? "password" : "text"}
          autoComplete={secret ? "new-password" : "off"}
          showOptionalTag={showOptionalTag}
          placeholder={placeholder}
          ariaDescribedBy={hintId}
          value={value}
          onChange={onChange}
        />
      )}
      <p id={hintId} className="text-muted text-xs wrap-anywhere">
        {t(hint_key, hint_values)}
      </p>
    </div>
  );
}
