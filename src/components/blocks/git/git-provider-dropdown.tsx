import type { GitProviderOption } from "#/utils/git/git-provider-option.ts";

export type GitProviderDropdownProps = {
  options: readonly GitProviderOption[];
  value: GitProviderOption | null;
  onChange: (option: GitProviderOption | null) => void;
  placeholder?: string;
  errorMessage?: string;
  disabled?: boolean;
  isLoading?: boolean;
};

export function GitProviderDropdown(_props: GitProviderDropdownProps) {
  return null;
}
