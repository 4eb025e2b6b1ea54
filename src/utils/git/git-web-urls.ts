import { buildRepositoryWebUrl, encodeBranchPath } from "./repository-paths.ts";

/** Empty for a name that can't be one of the git host's. */
function getRepositoryAddress(provider: string, repository: string, host?: string | null): string {
  const { length } = repository.split("/").filter(Boolean);
  const isName = provider === "azure_devops" ? length === 3 : length > 1;
  return isName ? buildRepositoryWebUrl(provider, repository, host) : "";
}

const PULL_REQUEST_PATHS: ReadonlyMap<string, string> = new Map([
  ["github", "/pull/"],
  ["forgejo", "/pull/"],
  ["gitlab", "/-/merge_requests/"],
  ["bitbucket", "/pull-requests/"],
  ["bitbucket_data_center", "/pull-requests/"],
  ["azure_devops", "/pullrequest/"],
]);

/** The page of a pull or merge request; empty when its git host has none that we know. */
export function getPullRequestUrl(
  number: number,
  provider: string,
  repository: string,
  host?: string | null,
): string {
  const address = getRepositoryAddress(provider, repository, host);
  const path = PULL_REQUEST_PATHS.get(provider);
  return address && path ? `${address}${path}${number}` : "";
}

const BRANCH_PATHS: ReadonlyMap<string, (branch: string) => string> = new Map([
  ["github", (branch) => `/tree/${encodeBranchPath(branch)}`],
  ["forgejo", (branch) => `/src/branch/${encodeBranchPath(branch)}`],
  ["gitlab", (branch) => `/-/tree/${encodeBranchPath(branch)}`],
  ["bitbucket", (branch) => `/src/${encodeBranchPath(branch)}`],
  ["bitbucket_data_center", (branch) => `/browse?at=refs/heads/${encodeURIComponent(branch)}`],
  ["azure_devops", (branch) => `?version=GB${encodeURIComponent(branch)}`],
]);

/** The page of a branch; empty when its git host has none that we know. */
export function getBranchUrl(
  provider: string,
  repository: string,
  branch: string,
  host?: string | null,
): string {
  const address = getRepositoryAddress(provider, repository, host);
  const path = BRANCH_PATHS.get(provider);
  return address && path ? address + path(branch) : "";
}
