export type GitControlBarRepoButtonProps = {
  /** The full name. */
  selectedRepository?: string | null;
  gitProvider?: string | null;
  workspaceName?: string | null;
  /** Absent: the one that the settings know for the git host. */
  providerHost?: string | null;
  disabled?: boolean;
  onClick?: () => void;
};

export function GitControlBarRepoButton(_props: GitControlBarRepoButtonProps) {
  return null;
}
