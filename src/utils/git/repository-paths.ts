import { getGitProviderBaseUrl } from "./git-provider-base-url.ts";

/** Percent-encodes one part of a path, which may be encoded already. */
export function reencodeUriComponent(part: string): string {
  try {
    return encodeURIComponent(decodeURIComponent(part));
  } catch {
    // A "%" that begins no escape: the part was never encoded.
    return encodeURIComponent(part);
  }
}

export function encodeRepositoryPath(repository: string): string {
  return repository.split("/").map(reencodeUriComponent).join("/");
}

export function encodeBranchPath(branch: string): string {
  return branch.split("/").map(encodeURIComponent).join("/");
}

/** Empty when the git host has no public address and none is given. */
export function buildRepositoryWebUrl(
  provider: string | null | undefined,
  repository: string,
  host?: string | null,
): string {
  const base = getGitProviderBaseUrl(provider, host);
  if (!base) return "";
  const [first = "", second = "", ...rest] = repository.split("/").map(reencodeUriComponent);
  if (provider === "bitbucket_data_center") return `${base}/projects/${first}/repos/${second}`;
  if (provider === "azure_devops" && rest.length === 1) {
    return `${base}/${first}/${second}/_git/${rest[0]}`;
  }
  return `${base}/${encodeRepositoryPath(repository)}`;
}
