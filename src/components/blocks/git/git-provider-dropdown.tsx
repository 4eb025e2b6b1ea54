/*
 * Wraps the shared dropdown for choosing among git provider options. The dropdown knows only
 * string values, so each option goes in under its key, and the chosen key is looked up among the
 * options to hand the caller the whole object again. The selection itself belongs to the caller.
 */
import { useTranslation } from "react-i18next";
import { DropdownErrorMessage } from "#/components/shared/dropdown/dropdown-error-message.tsx";
import { Dropdown } from "#/components/shared/dropdown/dropdown.tsx";
import { GitProviderIcon } from "#/components/shared/git-provider-icon.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type GitProviderOption, gitProviderOptionKey } from "#/utils/git/git-provider-option.ts";

export type GitProviderDropdownProps = {
  options: readonly GitProviderOption[];
  value: GitProviderOption | null;
  /**
   * Gets the very object from the options, or null when the choice is cleared or its key is no
   * longer among them.
   */
  onChange: (option: GitProviderOption | null) => void;
  placeholder?: string;
  errorMessage?: string;
  disabled?: boolean;
  isLoading?: boolean;
};

/**
 * Used for the options and the selected value alike, so that both carry the same key and the
 * dropdown can match them.
 */
const toDropdownOption = (option: GitProviderOption) => ({
  value: gitProviderOptionKey(option),
  label: option.label,
  prefix: <GitProviderIcon gitProvider={option.provider} />,
});

/** Chooses a git host, or one of the user's accounts with it. */
export function GitProviderDropdown({
  options,
  value,
  onChange,
  placeholder,
  errorMessage,
  disabled = false,
  isLoading = false,
}: GitProviderDropdownProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div>
      <Dropdown
        testId="git-provider-dropdown"
        options={options.map(toDropdownOption)}
        value={value && toDropdownOption(value)}
        onChange={(chosen) =>
          onChange(options.find((option) => gitProviderOptionKey(option) === chosen?.value) ?? null)
        }
        placeholder={value?.label ?? placeholder ?? t(I18nKey.COMMON$SELECT_PROVIDER_PLACEHOLDER)}
        ariaLabel={t(I18nKey.COMMON$SELECT_PROVIDER_PLACEHOLDER)}
        emptyMessage="No providers available"
        searchable={false}
        disabled={disabled}
        loading={isLoading}
        italicPlaceholder={false}
        matchTriggerWidth
      />
      {errorMessage && <DropdownErrorMessage message={errorMessage} />}
    </div>
  );
}
