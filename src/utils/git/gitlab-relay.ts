import type { RepositoryChoice } from "#/types/repository-choice.ts";

/** Whether conversations may reach GitLab through the organisation instead of the user's own account. */
export type GitlabRelayChoice = {
  /** What it was made for. It says nothing about another repository or branch. */
  scopeKey: string;
  access: "read" | "read_write";
  gitProviderId: number | null;
  /** The relay has refused it, or is no longer there. */
  blocked: boolean;
};

/** A choice as a start that didn't succeed hands it back. */
export type GitlabRelayIntent = Omit<GitlabRelayChoice, "blocked"> & { rejected?: boolean };

export function toGitlabRelayChoice({
  rejected = false,
  ...intent
}: GitlabRelayIntent): GitlabRelayChoice {
  return { ...intent, blocked: rejected };
}

/** Null where there is nothing to choose: only private GitLab repositories need the relay. */
export function getGitlabRelayScopeKey(
  backendId: string,
  orgId: string | null,
  selection: RepositoryChoice | null,
): string | null {
  if (!selection) return null;
  const { repository, branch, provider } = selection;
  const { git_provider, id, full_name, is_public } = repository;
  if (git_provider !== "gitlab" || is_public !== false) return null;
  return JSON.stringify([backendId, orgId, provider, git_provider, id, full_name, branch.name]);
}

/** The relay serves one connection to GitLab, or all. */
export function isGitlabRelayOffered(
  relay: { isAvailable: boolean; gitProviderId: number | null },
  repository: RepositoryChoice["repository"] | undefined,
): boolean {
  if (!relay.isAvailable || !repository) return false;
  const wanted = repository.git_provider_id ?? null;
  return wanted === null || relay.gitProviderId === null || wanted === relay.gitProviderId;
}
