import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { GitCredentials } from "../../../server-kit/src/programs/git-credentials.ts";
import {
  GIT_HOSTS,
  GITLAB_HOST,
  gitlabAddress,
} from "../../../server-kit/src/programs/git-hosts.ts";

/** The value of a secret that the user has saved, or null. */
export type ReadSecret = (name: string) => Promise<string | null>;

export type LocatedRepository = {
  /** Without a password. */
  address: string;
  /** What its folder is called. */
  name: string;
  credentials: GitCredentials | null;
  /** The secret under which a token for it is looked up first; null for a host that has none. */
  tokenName: string | null;
};

const AT_PROVIDER = /^\w[\w.-]*(\/\w[\w.-]*)+$/;
const OVER_SSH = /^\w[\w.-]*@\w[\w.-]*:[^-:]/;

/** Finds where git gets a repository, and the user's token for its host. */
export async function locateRepository(
  { url, provider }: { url: string; provider?: string | null | undefined },
  readSecret: ReadSecret,
): Promise<LocatedRepository> {
  const hosts = await listHosts(readSecret);
  if (AT_PROVIDER.test(url)) {
    const host = hosts.find(({ id }) => id === (provider || "github"));
    if (!host) throw new ApiError(422, `"${provider}" is no provider of git repositories.`);
    return withToken(new URL(`${host.address}/${url}`), hosts, readSecret);
  }
  if (OVER_SSH.test(url)) {
    return { address: url, name: nameIn(url), credentials: null, tokenName: null };
  }
  const address = URL.canParse(url) ? new URL(url) : null;
  if (!address || !/^(https?|ssh):$/.test(address.protocol) || !/^\w/.test(address.hostname)) {
    throw new ApiError(
      422,
      'A repository is named by its address, or as "owner/name" with its provider.',
    );
  }
  return withToken(address, hosts, readSecret);
}

async function listHosts(readSecret: ReadSecret) {
  const gitlab = gitlabAddress(await readSecret(GITLAB_HOST));
  return Object.entries(GIT_HOSTS).map(([id, host]) => ({
    ...host,
    id,
    address: id === "gitlab" ? gitlab : host.address,
  }));
}

async function withToken(
  url: URL,
  hosts: Awaited<ReturnType<typeof listHosts>>,
  readSecret: ReadSecret,
): Promise<LocatedRepository> {
  const name = nameIn(url.pathname);
  if (url.protocol === "ssh:") {
    return { address: url.href, name, credentials: null, tokenName: null };
  }
  const given = {
    username: decodeURIComponent(url.username),
    password: decodeURIComponent(url.password),
  };
  const address = Object.assign(new URL(url), { username: "", password: "" }).href;
  const host = hosts.find((candidate) => new URL(candidate.address).origin === url.origin);
  const tokenName = host?.tokenNames[0] ?? null;
  if (given.password) return { address, name, credentials: given, tokenName };
  for (const secret of host?.tokenNames ?? []) {
    const password = await readSecret(secret);
    if (!host || !password) continue;
    return { address, name, credentials: { username: host.username, password }, tokenName };
  }
  return { address, name, credentials: given.username ? given : null, tokenName };
}

const nameIn = (path: string): string =>
  decodeURIComponent(/([^/:]+?)(\.git)?\/*$/.exec(path)?.[1] ?? "")
    .replace(/[^\w.-]+/g, "-")
    .replace(/^\.+/, "") || "repository";
