/*
 * Draws a controlled text field for a secret's name, with the naming rule beneath it and the
 * caller's error, if there is one, under that. The caller holds the text: an edit goes out through
 * onChange and returns as value. The same pattern is handed to the input and tested here to colour
 * the field.
 */
import { type ReactNode, useId } from "react";
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { isValidSecretName, SECRET_NAME_PATTERN } from "./secret-name.ts";

/** With the rule for names, which an empty field doesn't break yet. */
export function SecretNameInput({
  value,
  onChange,
  error,
}: {
  value: string;
  onChange: (name: string) => void;
  error?: ReactNode;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const ruleId = `${useId()}-rule`;
  const rule = t(I18nKey.SETTINGS$SECRET_NAME_PATTERN_TITLE);
  // An empty name stays unmarked though the pattern rejects it; required covers that case. "1key"
  // is marked, since it starts with a digit.
  const isInvalid = value !== "" && !isValidSecretName(value);
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsInput
        testId="name-input"
        name="secret-name"
        label={t(I18nKey.SETTINGS$NAME)}
        required
        autoComplete="off"
        placeholder={t(I18nKey.SECRETS$API_KEY_EXAMPLE)}
        pattern={SECRET_NAME_PATTERN}
        title={rule}
        ariaDescribedBy={ruleId}
        ariaInvalid={isInvalid}
        inputClassName={cn(isInvalid && "border-danger")}
        value={value}
        onChange={onChange}
      />
      <p
        id={ruleId}
        data-testid="name-input-rule"
        className={cn("text-xs", isInvalid ? "text-danger" : "text-muted")}
      >
        {rule}
      </p>
      {error && (
        <p role="alert" className="text-danger text-xs">
          {error}
        </p>
      )}
    </div>
  );
}
