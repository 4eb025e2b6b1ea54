import type { GitRepository } from "#/types/git-repository.ts";

export type GitRepoDropdownProps = {
  provider: string | null;
  gitProviderId?: number | null;
  value: GitRepository | null;
  onChange: (repository: GitRepository | null) => void;
  placeholder?: string;
  disabled?: boolean;
};

export function GitRepoDropdown(_props: GitRepoDropdownProps) {
  return null;
}
