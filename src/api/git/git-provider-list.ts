import * as z from "zod/mini";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { listOf, orNull } from "#/utils/data/tolerant-schemas.ts";
import { getGitProviderDisplayName } from "#/utils/git/git-provider.ts";

/** An open pull request, merge request or issue. */
export type GitProviderListItem = {
  id: number;
  number: number;
  title: string;
  url: string;
  authorLogin: string | null;
  updatedAt: string | null;
};

export type GitProviderListKind = "pullRequests" | "issues";

type ListRequest = { address: string; headers: Record<string, string> };
type ListPlace = { repository: string; baseUrl: string; token: string | null };

const GITHUB_API = "https://api.github.com";
const GIT_PROVIDER_PAGE_SIZE = 30;

/** Null where there is nothing to ask for. */
export function buildListRequest(
  kind: GitProviderListKind,
  provider: string,
  { repository, baseUrl, token }: ListPlace,
): ListRequest | null {
  const isIssues = kind === "issues";
  if (provider === "gitlab") {
    const project = `${baseUrl}/api/v4/projects/${encodePathSegment(repository)}`;
    const list = isIssues ? "issues" : "merge_requests";
    return {
      address: `${project}/${list}?state=opened&per_page=${GIT_PROVIDER_PAGE_SIZE}`,
      headers: { Accept: "application/json", ...(token && { "PRIVATE-TOKEN": token }) },
    };
  }
  const [owner, name] = repository.split("/");
  if (!owner || !name) return null;
  const path = `/repos/${encodePathSegment(owner)}/${encodePathSegment(name)}`;
  const list = `${path}/${isIssues ? "issues" : "pulls"}?state=open`;
  if (provider === "github") {
    return {
      address: `${GITHUB_API}${list}&per_page=${GIT_PROVIDER_PAGE_SIZE}`,
      headers: {
        Accept: "application/vnd.github+json",
        "X-GitHub-Api-Version": "2022-11-28",
        ...(token && { Authorization: `Bearer ${token}` }),
      },
    };
  }
  if (provider === "forgejo") {
    const type = isIssues ? "&type=issues" : "";
    return {
      address: `${baseUrl}/api/v1${list}${type}&limit=${GIT_PROVIDER_PAGE_SIZE}`,
      headers: { Accept: "application/json", ...(token && { Authorization: `token ${token}` }) },
    };
  }
  return null;
}

const WebAddress = z.string().check(z.regex(/^https?:\/\//i));
const Row = z.object({
  id: z.number(),
  number: orNull(z.number()),
  /** GitLab's number within the project. */
  iid: orNull(z.number()),
  title: z.string(),
  html_url: orNull(WebAddress),
  web_url: orNull(WebAddress),
  user: orNull(z.object({ login: z.string() })),
  author: orNull(z.object({ username: z.string() })),
  updated_at: orNull(z.string()),
  pull_request: z.optional(z.unknown()),
});
const Rows = listOf(Row);

/** `buildUrl` gives the page of an item that names none. */
export async function fetchProviderList(
  kind: GitProviderListKind,
  provider: string,
  place: ListPlace,
  buildUrl: (number: number) => string,
): Promise<GitProviderListItem[]> {
  const request = buildListRequest(kind, provider, place);
  if (!request) return [];
  const response = await fetch(request.address, {
    headers: request.headers,
    // Browsers take only the usual header for a token away when another host is next.
    redirect: "PRIVATE-TOKEN" in request.headers ? "error" : "follow",
  });
  if (!response.ok) {
    throw new Error(`${getGitProviderDisplayName(provider)} API ${response.status}`);
  }
  return Rows.parse(await response.json()).flatMap((row): GitProviderListItem[] => {
    const number = row.iid ?? row.number;
    // Some hosts list pull requests among the issues.
    if (number === null || (kind === "issues" && row.pull_request)) return [];
    return [
      {
        id: row.id,
        number,
        title: row.title,
        url: row.html_url ?? row.web_url ?? buildUrl(number),
        authorLogin: row.user?.login ?? row.author?.username ?? null,
        updatedAt: row.updated_at,
      },
    ];
  });
}
