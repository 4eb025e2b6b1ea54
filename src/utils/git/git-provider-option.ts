/** A choice of git host: one that is reached with a stored token, or one connected cloud account. */
export type GitProviderOption = {
  provider: string;
  /** The id of the cloud's connection; null for a host that is reached with a stored token. */
  gitProviderId: number | null;
  label: string;
};

/** Tells two connections to the same host apart. */
export function gitProviderOptionKey({ provider, gitProviderId }: GitProviderOption): string {
  return gitProviderId === null ? provider : `${provider}:${gitProviderId}`;
}

type MaybeOption = GitProviderOption | null | undefined;

export function isSameGitProviderOption(first: MaybeOption, second: MaybeOption): boolean {
  if (!first || !second) return false;
  return first.provider === second.provider && first.gitProviderId === second.gitProviderId;
}
