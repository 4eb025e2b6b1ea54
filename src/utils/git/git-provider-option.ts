/** A git host that is reached with a stored token, or one connected cloud account. */
export type GitAccount = {
  provider: string;
  /** The id of the cloud's connection; null for a host that is reached with a stored token. */
  gitProviderId: number | null;
};

export type GitProviderOption = GitAccount & { label: string };

/** Tells two connections to the same host apart. */
export function gitProviderOptionKey({ provider, gitProviderId }: GitAccount): string {
  return gitProviderId === null ? provider : `${provider}:${gitProviderId}`;
}

type MaybeAccount = GitAccount | null | undefined;

export function isSameGitProviderOption(first: MaybeAccount, second: MaybeAccount): boolean {
  if (!first || !second) return false;
  return first.provider === second.provider && first.gitProviderId === second.gitProviderId;
}
