/**
 * Holds what differs by provider key: the display name, the word for a change request and whether
 * installations are used. Keys are matched exactly, and a missing one is accepted.
 */
type GitProvider = string | null | undefined;

const GIT_PROVIDER_NAMES: ReadonlyMap<string, string> = new Map([
  ["gitlab", "GitLab"],
  ["bitbucket", "Bitbucket"],
  ["bitbucket_data_center", "Bitbucket Data Center"],
  ["azure_devops", "Azure DevOps"],
  ["forgejo", "Forgejo"],
]);

export function getGitProviderDisplayName(provider: GitProvider): string {
  // GitHub has no entry in the map: its own key, null and unknown keys all end at this fallback.
  return GIT_PROVIDER_NAMES.get(provider ?? "") ?? "GitHub";
}

export function getChangeRequestTerm(isMergeRequest: boolean): string {
  return isMergeRequest ? "merge request" : "pull request";
}

export function getChangeRequestAbbreviation(isMergeRequest: boolean): string {
  return isMergeRequest ? "MR" : "PR";
}

/** Whether the provider's repositories are listed through its installations. */
export function usesProviderInstallations(
  provider: GitProvider,
  backendKind: "local" | "cloud",
): boolean {
  switch (provider) {
    case "bitbucket":
    case "bitbucket_data_center":
      return true;
    case "github":
    case "azure_devops":
      // For these two the backend decides, whereas the Bitbucket keys above give true with either.
      return backendKind === "cloud";
    default:
      return false;
  }
}
