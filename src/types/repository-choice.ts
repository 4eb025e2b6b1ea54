import type { GitBranch, GitRepository } from "./git-repository.ts";

/** Where a conversation of a cloud is to work. */
export type RepositoryChoice = {
  repository: GitRepository;
  branch: GitBranch;
  /** The git host that the user has chosen. */
  provider: string;
};
