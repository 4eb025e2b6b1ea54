/*
 * Draws a field for a secret's value beside a button that shows or hides it. Both the text and the
 * shown state belong to the caller, so this component keeps none of its own. A click reports the
 * opposite of isShown, and the field changes between password and text once the caller passes that
 * back.
 */
import { Eye, EyeOff } from "lucide-react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Hides what is typed, unless the user wants to see it. */
export function SecretValueInput({
  label,
  value,
  onChange,
  isShown,
  onShownChange,
  isRequired = true,
  isDisabled = false,
}: {
  /**
   * Without a label, the translated word for a value is used.
   */
  label?: string;
  value: string;
  onChange: (value: string) => void;
  isShown: boolean;
  onShownChange: (isShown: boolean) => void;
  isRequired?: boolean;
  isDisabled?: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The icon tells what a click will do, not the present state.
  const Icon = isShown ? EyeOff : Eye;
  return (
    <div className="flex items-end gap-2">
      <SettingsInput
        testId="value-input"
        name="secret-value"
        type={isShown ? "text" : "password"}
        autoComplete="new-password"
        label={label ?? t(I18nKey.FORM$VALUE)}
        required={isRequired}
        value={value}
        onChange={onChange}
      />
      <BrandButton
        type="button"
        variant="secondary"
        isDisabled={isDisabled}
        ariaLabel={t(isShown ? I18nKey.SECRETS$HIDE_VALUE : I18nKey.SECRETS$SHOW_VALUE)}
        onClick={() => onShownChange(!isShown)}
      >
        <Icon aria-hidden className="size-4" />
      </BrandButton>
    </div>
  );
}
