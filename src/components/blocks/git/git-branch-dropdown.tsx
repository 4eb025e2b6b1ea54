import type { GitBranch } from "#/types/git-repository.ts";

export type GitBranchDropdownProps = {
  /** The full name. */
  repository: string | null;
  provider: string | null;
  gitProviderId?: number | null;
  selectedBranch: GitBranch | null;
  /** Asked for when the caller doesn't know it. */
  defaultBranch?: string | null;
  onBranchSelect: (branch: GitBranch | null) => void;
  placeholder?: string;
  disabled?: boolean;
};

export function GitBranchDropdown(_props: GitBranchDropdownProps) {
  return null;
}
