/*
 * Wraps SettingsInput for a profile name and shows the naming rule below it. The parent holds the
 * name; the state kept here is only whether it has been edited. That state and the name decide the
 * validity, which colours the rule and marks the field as invalid.
 */
import { type ComponentProps, useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { isValidProfileName } from "#/utils/profiles/profile-name.ts";
import { SettingsInput } from "./settings-input.tsx";

type ProfileNameInputProps = Pick<
  ComponentProps<typeof SettingsInput>,
  "testId" | "onChange" | "onKeyDown" | "placeholder" | "isDisabled" | "error" | "ref"
> & {
  value: string;
  /** The element that tells the rule. */
  ruleTestId?: string;
  isOptional?: boolean;
  isRequired?: boolean;
};

/** The name of a profile, with the rule that all kinds of profiles share. */
export function ProfileNameInput({
  value,
  placeholder,
  ruleTestId,
  isOptional = false,
  isRequired = false,
  onChange,
  ...props
}: ProfileNameInputProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const ownRuleId = `${useId()}-rule`;
  // A given test id also becomes the DOM id that the field's description points to, so it must be
  // unique on the page. The generated one is unique by itself.
  const ruleId = ruleTestId ?? ownRuleId;
  const [isTouched, setIsTouched] = useState(false);
  // Nobody is told of an error before he has had a chance to make one.
  const isValid = isValidProfileName(value, { isRequired: isRequired && isTouched });
  const label = t(I18nKey.SETTINGS$PROFILE_NAME_LABEL);
  return (
    <div className="flex flex-col gap-1.5">
      <SettingsInput
        {...props}
        onChange={(name) => {
          // Stays true from the first edit on, so a required name that is typed and then emptied
          // is checked as required.
          setIsTouched(true);
          onChange?.(name);
        }}
        type="text"
        value={value}
        label={isOptional ? `${label} (${t(I18nKey.COMMON$OPTIONAL)})` : label}
        placeholder={placeholder ?? t(I18nKey.SETTINGS$PROFILE_NAME_PLACEHOLDER)}
        required={isRequired}
        ariaDescribedBy={ruleId}
        ariaInvalid={!isValid}
      />
      <p
        id={ruleId}
        data-testid={ruleTestId}
        className={cn("text-xs", isValid ? "text-muted" : "text-danger")}
      >
        {t(I18nKey.SETTINGS$PROFILE_NAME_RULE)}
      </p>
    </div>
  );
}
