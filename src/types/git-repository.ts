/** A repository as a git host lists it. */
export type GitRepository = {
  /** The git host's own id. */
  id: string;
  /** With its owner: "owner/name", in some git hosts with more parts. */
  full_name: string;
  git_provider: string;
  /** The cloud's connection through which it was found, where a user can have several. */
  git_provider_id?: number | null;
  /** The default branch. */
  main_branch?: string | null;
  is_public?: boolean;
};

export type GitBranch = { name: string };
