import { SettingsClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { defineService } from "#/api/connect.ts";
import { getGitProviderBaseUrl } from "#/utils/git/git-provider-base-url.ts";
import { getPullRequestUrl } from "#/utils/git/git-web-urls.ts";
import { buildRepositoryWebUrl } from "#/utils/git/repository-paths.ts";
import {
  fetchProviderList,
  type GitProviderListItem,
  type GitProviderListKind,
} from "./git-provider-list.ts";

/** The saved secrets that may hold a git host's token; the first that exists counts. */
const GIT_PROVIDER_TOKEN_SECRET_NAMES: ReadonlyMap<string, string[]> = new Map([
  ["github", ["GITHUB_TOKEN", "GH_TOKEN", "github"]],
  ["gitlab", ["GITLAB_TOKEN", "GL_TOKEN", "gitlab"]],
  ["forgejo", ["FORGEJO_TOKEN", "forgejo"]],
]);
/** The saved secrets that hold the address of the user's own instance. */
const GIT_PROVIDER_HOST_SECRET_NAMES: ReadonlyMap<string, string[]> = new Map([
  ["gitlab", ["GITLAB_HOST"]],
]);

/** The address without what doesn't belong to it, such as a password; null when it is none. */
function normalizeConfiguredBaseUrl(value: string): string | null {
  const text = value.trim();
  const address = text.includes("://") ? text : `https://${text}`;
  if (!URL.canParse(address)) return null;
  const { protocol, origin, pathname } = new URL(address);
  return /^https?:$/.test(protocol) ? origin + pathname.replace(/\/+$/, "") : null;
}

type SecretReader = (names: string[] | undefined) => Promise<string | null>;

/**
 * Reads the first of some secrets that exists. What can't be read counts as absent, and a cloud gives
 * no secret away.
 */
function openSecretReader({ backend }: ActiveBackend): SecretReader {
  if (backend.kind === "cloud") return async () => null;
  const client = new SettingsClient(getAgentServerClientOptions(backend));
  return async (names = []) => {
    if (names.length === 0) return null;
    try {
      const { secrets } = await client.listSecrets();
      const found = names.find((wanted) => secrets.some(({ name }) => name === wanted));
      return found ? await client.getSecret(found) : null;
    } catch {
      return null;
    }
  };
}

async function readConfiguredBaseUrl(
  provider: string,
  readSecret: SecretReader,
): Promise<string | null> {
  const value = await readSecret(GIT_PROVIDER_HOST_SECRET_NAMES.get(provider));
  return value && normalizeConfiguredBaseUrl(value);
}

/** The web page with a repository's issues; empty where the host has no address. */
function buildIssuesUrl(provider: string, repository: string, host?: string | null): string {
  const address = buildRepositoryWebUrl(provider, repository, host);
  return address && `${address}${provider === "gitlab" ? "/-/issues" : "/issues"}`;
}

async function listOpen(
  readSecret: SecretReader,
  kind: GitProviderListKind,
  provider: string,
  repository: string,
  host: string | null,
): Promise<GitProviderListItem[]> {
  const configured = await readConfiguredBaseUrl(provider, readSecret);
  // Only GitLab is asked at other addresses than the public one.
  const baseUrl = getGitProviderBaseUrl(
    provider,
    provider === "gitlab" ? host || configured : null,
  );
  // A repository may name any host; the token is only for the one that the user has saved it for.
  const isOwnHost =
    URL.canParse(baseUrl) &&
    new URL(baseUrl).origin === new URL(getGitProviderBaseUrl(provider, configured)).origin;
  const token = isOwnHost ? await readSecret(GIT_PROVIDER_TOKEN_SECRET_NAMES.get(provider)) : null;
  return fetchProviderList(kind, provider, { repository, baseUrl, token }, (number) =>
    kind === "issues"
      ? `${buildIssuesUrl(provider, repository, baseUrl)}/${number}`
      : getPullRequestUrl(number, provider, repository, baseUrl),
  );
}

/** The same with its pull or merge requests. */
function buildPullRequestsUrl(provider: string, repository: string, host?: string | null): string {
  const address = buildRepositoryWebUrl(provider, repository, host);
  const paths: Partial<Record<string, string>> = {
    gitlab: "/-/merge_requests",
    bitbucket: "/pull-requests",
    bitbucket_data_center: "/pull-requests",
  };
  return address && address + (paths[provider] ?? "/pulls");
}

function open(active: ActiveBackend) {
  const readSecret = openSecretReader(active);
  return {
    /** Null also when it can't be read: the public address then holds. */
    resolveConfiguredBaseUrl: (provider: string) => readConfiguredBaseUrl(provider, readSecret),

    /** Whose host it is; null for one that isn't configured. */
    async detectConfiguredProvider(host: string): Promise<string | null> {
      const address = await readConfiguredBaseUrl("gitlab", readSecret);
      return address && new URL(address).hostname === host.toLowerCase() ? "gitlab" : null;
    },

    /** The newest that are open. Empty for a git host that can't be asked. */
    listPullRequests: (repository: string, provider: string, host: string | null = null) =>
      listOpen(readSecret, "pullRequests", provider, repository, host),
    listIssues: (repository: string, provider: string, host: string | null = null) =>
      listOpen(readSecret, "issues", provider, repository, host),
  };
}

/** What git hosts tell by themselves, with the addresses and tokens among the user's secrets. */
export const GitProviderService = Object.assign(defineService(open), {
  constructIssuesListUrl: buildIssuesUrl,
  constructPullRequestsListUrl: buildPullRequestsUrl,
});
