export type GitControlBarBranchButtonProps = {
  selectedBranch?: string | null;
  /** The full name. */
  selectedRepository?: string | null;
  gitProvider?: string | null;
  /** Absent: the one that the settings know for the git host. */
  providerHost?: string | null;
};

export function GitControlBarBranchButton(_props: GitControlBarBranchButtonProps) {
  return null;
}
