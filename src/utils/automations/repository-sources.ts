/*
 * Turns repository texts into the sources an automation keeps, and a provider with a path into a
 * clone address. Hosts set by the user go through normalizeRepositoryBaseUrl first, so that
 * building and guessing work on the same form. toRepositorySources takes a saved entry if there is
 * one, then reads a text without a known prefix as a GitHub path, and only then guesses the
 * provider from the user's hosts.
 */
import type { RepositorySource } from "#/types/automation.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { getGitProviderBaseUrl } from "#/utils/git/git-provider-base-url.ts";
import { parseGitRemoteUrl } from "#/utils/git/parse-git-remote-url.ts";

const DEFAULT_REPOSITORY_PROVIDERS = ["github", "gitlab", "bitbucket"];

type MaybeText = string | null | undefined;

/** The hosts that the user has set for providers, by the provider. */
type ProviderBases = Readonly<Record<string, MaybeText>>;

export const getRepositoryProviders = (providers?: readonly string[]): readonly string[] =>
  providers ?? DEFAULT_REPOSITORY_PROVIDERS;

/** Without a closing slash; null for what is no address. */
function normalizeRepositoryBaseUrl(base: MaybeText): string | null {
  const text = base?.trim();
  if (!text) return null;
  const address = text.includes("://") ? text : `https://${text}`;
  if (!URL.canParse(address)) return null;
  const { host, protocol, pathname } = new URL(address);
  return host ? `${protocol}//${host}${pathname}`.replace(/\/+$/, "") : null;
}

const getDefaultRepositoryBaseUrl = (provider: string): string | null =>
  normalizeRepositoryBaseUrl(getGitProviderBaseUrl(provider));

/** Those whose repositories usually lie on a host of the user's own. */
const SELF_HOSTED_PROVIDERS = ["gitlab", "forgejo", "bitbucket_data_center"];

export const canResolveRepositoryUrl = (provider: string, base?: MaybeText): boolean =>
  normalizeRepositoryBaseUrl(base) !== null || !SELF_HOSTED_PROVIDERS.includes(provider);

const encode = encodeURIComponent;

/** The address from which a repository is cloned; null when its host isn't known. */
export function buildRepositoryUrl(
  provider: string,
  path: string,
  base?: MaybeText,
): string | null {
  const ownBase = normalizeRepositoryBaseUrl(base);
  // GitHub without a host of its own keeps the short form: "acme/app" stays "acme/app".
  if (provider === "github" && !ownBase) return path;
  if (!canResolveRepositoryUrl(provider, base)) return null;
  const [owner, project, ...rest] = path.split("/");
  if (provider === "azure_devops") {
    // A name may hold slashes: "org/a b/x/y" leaves "x/y", which is encoded as "x%2Fy" so that it
    // stays a single path segment.
    const name = rest.join("/");
    if (!owner || !project || !name) return path;
    // The user's base plays no part here; even with one set, the address lies on the default host.
    const host = getDefaultRepositoryBaseUrl(provider);
    return `${host}/${encode(owner)}/${encode(project)}/_git/${encode(name)}`;
  }
  if (provider === "bitbucket_data_center" && ownBase) {
    // Joining a lone undefined gives an empty text, so a path without a slash comes back
    // unchanged.
    const name = [project, ...rest].join("/");
    return owner && name ? `${ownBase}/scm/${encode(owner)}/${encode(name)}.git` : path;
  }
  const host = ownBase ?? getDefaultRepositoryBaseUrl(provider);
  return host ? `${host}/${path}` : path;
}

/** Only hosts of the user's own tell a provider; the longest one that fits. */
function guessRepositoryProvider(
  address: string,
  bases: ProviderBases,
  allowed: readonly string[],
): string | undefined {
  // The form "git@x:a/b" does not parse as a URL and so never gets a guessed provider.
  if (!URL.canParse(address)) return undefined;
  const { origin, pathname } = new URL(address);
  const key = origin + pathname;
  // A base fits only up to a slash: one ending in "/team" takes "/team/x" but not "/teams". A base
  // equal to the provider's default is skipped. Among equally long ones the order of the entries
  // decides, as the sort is stable.
  const [longest] = Object.entries(bases)
    .filter(([provider]) => allowed.includes(provider) && provider !== "azure_devops")
    .map(([provider, text]) => ({ provider, base: normalizeRepositoryBaseUrl(text) }))
    .filter(({ provider, base }) => base !== null && base !== getDefaultRepositoryBaseUrl(provider))
    .filter(({ base }) => key === base || key.startsWith(`${base}/`))
    .toSorted((one, other) => (other.base?.length ?? 0) - (one.base?.length ?? 0));
  return longest?.provider;
}

/** What an automation keeps of the repositories that the user has named. */
export function toRepositorySources(
  texts: readonly string[],
  knownSources: readonly RepositorySource[] = [],
  bases: ProviderBases = {},
  allowed: readonly string[] = DEFAULT_REPOSITORY_PROVIDERS,
): RepositorySource[] {
  return texts.map((url) => {
    const known = knownSources.find((source) => source.url === url);
    if (known) {
      // Empty texts become undefined, the same as a field that was never set.
      const { ref, provider } = known;
      return dropUndefined({ url, ref: ref || undefined, provider: provider || undefined });
    }
    if (!/^(https?:\/\/|git@)/i.test(url)) return { url, provider: "github" };
    return dropUndefined({ url, provider: guessRepositoryProvider(url, bases, allowed) });
  });
}

/**
 * Order counts and only the address is compared: two repositories swapped are a change, another
 * ref is not.
 */
export const repositorySourcesChanged = (
  texts: readonly string[],
  saved: readonly RepositorySource[] = [],
): boolean =>
  texts.length !== saved.length || texts.some((text, index) => text !== saved[index]?.url);

/** "owner/name", as people say it. */
export function getRepositoryDisplayName({ url, provider }: RepositorySource): string {
  // The pattern is greedy and drops everything through the last "scm" segment, so "scm/ENG/pay"
  // reads "ENG/pay".
  const name = parseGitRemoteUrl(url)?.repository ?? url;
  return provider === "bitbucket_data_center" ? name.replace(/^(.*\/)?scm\//, "") : name;
}
