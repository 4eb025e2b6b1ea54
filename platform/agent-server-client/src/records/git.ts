import type { Page } from "./page.ts";

export type GitChange = {
  status: "ADDED" | "DELETED" | "UPDATED" | "MOVED";
  /** Of a moved file the old and the new path, separated by a blank. */
  path: string;
};

export type GitDiff = { original: string | null; modified: string | null; diff?: string };

export type GitCommit = {
  sha: string;
  short_sha: string;
  subject: string;
  author: string;
  timestamp: string;
};

export type GitCommits = { commits: GitCommit[]; has_more: boolean };

export type GitRepository = {
  id: string;
  full_name: string;
  git_provider: string;
  git_provider_id?: number;
  main_branch?: string | null;
  is_public: boolean;
};

/** `missing_token` tells that the server holds no token for the provider. */
export type GitRepositoryPage = Page<GitRepository> & { missing_token?: boolean };

export type PullRequestStatus = {
  /** "owner/repo". */
  repository: string;
  number: number;
  title: string;
  url: string;
  state: "open" | "merged" | "closed";
  draft: boolean;
  checks: "success" | "failure" | "pending" | "none";
};
