/*
 * Lists the repositories that the user's saved token reaches at one of four Git hosts, in one
 * common shape. A table says for each provider how to build the address and the headers and how to
 * check and reshape the answer; the search finds the token, asks for pages and adds the provider's
 * name to each result. Without a query, the caller pages along with the provider. With one, pages
 * are read in turn and names are compared here. A provider that isn't in the table or has no token
 * gives an empty answer with a flag, while an unreachable or refusing host becomes a 502.
 */
import type { GitRepository, GitRepositoryPage } from "@velquin/agent-server-client";
import { z } from "zod";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import {
  GIT_HOSTS,
  GITLAB_HOST,
  gitlabAddress,
} from "../../../server-kit/src/programs/git-hosts.ts";

type ReadSecret = (name: string) => string | null;

type Provider = {
  /** Where the repositories are listed that the token's owner works with. */
  list(page: number, size: number, readSecret: ReadSecret): string;
  headers(token: string): Record<string, string>;
  /**
   * Lacks `git_provider`, since two providers share one schema; the search adds it.
   */
  answer: z.ZodType<Omit<GitRepository, "git_provider">[]>;
};

/**
 * GitHub and Forgejo answer alike. The number 7 as an id becomes "7", and a missing branch becomes
 * null. One entry that doesn't fit makes the whole page fail.
 */
const OwnerRepositories = z.array(
  z
    .object({
      id: z.number(),
      full_name: z.string(),
      default_branch: z.string().nullish(),
      private: z.boolean(),
    })
    .transform((found) => ({
      id: String(found.id),
      full_name: found.full_name,
      main_branch: found.default_branch ?? null,
      is_public: !found.private,
    })),
);

const PROVIDERS: Record<string, Provider> = {
  github: {
    list: (page, size) =>
      `https://api.github.com/user/repos?sort=pushed&per_page=${size}&page=${page}`,
    headers: (token) => ({
      Accept: "application/vnd.github+json",
      Authorization: `Bearer ${token}`,
    }),
    answer: OwnerRepositories,
  },
  forgejo: {
    list: (page, size) => `https://codeberg.org/api/v1/user/repos?limit=${size}&page=${page}`,
    headers: (token) => ({ Authorization: `token ${token}` }),
    answer: OwnerRepositories,
  },
  gitlab: {
    // The one provider whose address depends on a secret: the user may name a GitLab host of their
    // own.
    list: (page, size, readSecret) =>
      `${gitlabAddress(readSecret(GITLAB_HOST))}/api/v4/projects?membership=true&order_by=last_activity_at&per_page=${size}&page=${page}`,
    headers: (token) => ({ "PRIVATE-TOKEN": token }),
    answer: z.array(
      z
        .object({
          id: z.number(),
          path_with_namespace: z.string(),
          default_branch: z.string().nullish(),
          visibility: z.string().optional(),
        })
        .transform((found) => ({
          id: String(found.id),
          full_name: found.path_with_namespace,
          main_branch: found.default_branch ?? null,
          is_public: found.visibility === "public",
        })),
    ),
  },
  bitbucket: {
    // Bitbucket puts its list under `values`, which the schema takes out so that callers get a
    // plain list here too.
    list: (page, size) =>
      `https://api.bitbucket.org/2.0/repositories?role=member&sort=-updated_on&pagelen=${size}&page=${page}`,
    headers: (token) => ({ Authorization: `Bearer ${token}` }),
    answer: z
      .object({
        values: z.array(
          z
            .object({
              uuid: z.string(),
              full_name: z.string(),
              mainbranch: z.object({ name: z.string() }).nullish(),
              is_private: z.boolean(),
            })
            .transform((found) => ({
              id: found.uuid,
              full_name: found.full_name,
              main_branch: found.mainbranch?.name ?? null,
              is_public: !found.is_private,
            })),
        ),
      })
      .transform((answer) => answer.values),
  },
};

/** What every provider grants. */
const LARGEST_PAGE = 50;
/** How far a search looks: the providers list repositories, but find names only among all users'. */
const SEARCHED_PAGES = 20;

/**
 * The first name in the host's order that has a value wins. An empty secret counts as none, and so
 * does an unknown provider.
 */
export function findToken(provider: string, readSecret: ReadSecret): string | null {
  return GIT_HOSTS[provider]?.tokenNames.map(readSecret).find(Boolean) ?? null;
}

/** The user's repositories at a provider: page by page, or the first ones whose name fits a query. */
export async function searchRepositories(
  search: { provider: string; query: string; limit: number; pageId: string | null },
  readSecret: ReadSecret,
): Promise<GitRepositoryPage> {
  const provider = PROVIDERS[search.provider];
  const token = findToken(search.provider, readSecret);
  if (!provider || !token) return { items: [], next_page_id: null, missing_token: true };

  const readPage = async (page: number, size: number): Promise<GitRepository[]> => {
    const answer = await ask(provider.list(page, size, readSecret), provider.headers(token));
    const repositories = provider.answer.parse(answer);
    return repositories.map((found) => ({ ...found, git_provider: search.provider }));
  };
  // Must not exceed what a provider grants: if 100 were asked for and 50 came, the page would look
  // like the last one.
  const limit = Math.min(search.limit, LARGEST_PAGE);
  if (search.query === "") {
    const page = Number(search.pageId ?? 1);
    const items = await readPage(page, limit);
    // A full page suggests another: with a limit of 50, 50 items on page 2 give "3" and 49 give
    // null. If the full page was the last, the next one is empty and ends the paging.
    return { items, next_page_id: items.length === limit ? String(page + 1) : null };
  }

  const wanted = search.query.toLowerCase();
  const found: GitRepository[] = [];
  // Looks through at most 20 × 50 = 1000 repositories, one page after another, and stops once
  // there are enough matches.
  for (let page = 1; page <= SEARCHED_PAGES && found.length < limit; page += 1) {
    const repositories = await readPage(page, LARGEST_PAGE);
    found.push(...repositories.filter((r) => r.full_name.toLowerCase().includes(wanted)));
    // A short page is the last one.
    if (repositories.length < LARGEST_PAGE) break;
  }
  // The last page read may bring more matches than wanted. There is no next page, because a search
  // always starts from page 1.
  return { items: found.slice(0, limit), next_page_id: null };
}

async function ask(address: string, headers: Record<string, string>): Promise<unknown> {
  const { host } = new URL(address);
  // The time limit also covers reading the body, not just the wait for the first answer.
  const signal = AbortSignal.timeout(20_000);
  // A redirect could carry the token to another host.
  const answer = await fetch(address, { headers, signal, redirect: "error" }).catch(() => {
    throw new ApiError(502, `${host} could not be reached.`);
  });
  // Not with the provider's own status: a 401 from here would mean a wrong session key.
  if (!answer.ok) {
    throw new ApiError(502, `${host} answered ${answer.status}. Is the saved token still valid?`);
  }
  return answer.json();
}
