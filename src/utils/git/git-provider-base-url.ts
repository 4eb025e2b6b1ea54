const PUBLIC_ADDRESSES: ReadonlyMap<string, string> = new Map([
  ["github", "https://github.com"],
  ["gitlab", "https://gitlab.com"],
  ["bitbucket", "https://bitbucket.org"],
  ["azure_devops", "https://dev.azure.com"],
  ["forgejo", "https://codeberg.org"],
]);

/** The address of a provider's web site, without a closing slash; empty when there is none. */
export function getGitProviderBaseUrl(
  provider: string | null | undefined,
  host?: string | null,
): string {
  const ownHost = host?.trim();
  if (ownHost && provider !== "azure_devops") {
    const address = /^https?:\/\//i.test(ownHost) ? ownHost : `https://${ownHost}`;
    return address.replace(/\/+$/, "");
  }
  return PUBLIC_ADDRESSES.get(provider ?? "") ?? "";
}
