/*
 * Answers queries about repositories, branches, changes and a diff from data made once, when the
 * module loads. Stars, push times and visibility are random, so they differ between loads but hold
 * still between requests, which keeps paging and sorting consistent. The repository routes choose
 * a list by provider and answer 401 without one. The branch routes require a repository name but
 * offer the same branches whatever it is.
 */
import type { GitChange, GitDiff, GitRepository } from "@velquin/agent-server-client";
import { delay, http, HttpResponse } from "msw";

/**
 * Guarantees the two fields that the comparisons below read.
 */
type MockRepository = GitRepository & { stargazers_count: number; pushed_at: string };

/** An even choice from the days before now. */
const drawTime = (days: number) =>
  new Date(Date.now() - Math.random() * days * 86_400_000).toISOString();

/**
 * Ids run from 1 to 120 for each provider, so they are unique only within one provider's list.
 */
const createRepositories = (provider: string) =>
  Array.from({ length: 120 }, (_, index): MockRepository => ({
    id: String(index + 1),
    full_name: `user/repo-${index + 1}`,
    git_provider: provider,
    is_public: Math.random() > 0.3,
    stargazers_count: Math.floor(Math.random() * 1000),
    pushed_at: drawTime(90),
  }));

/**
 * A provider without a key here is treated by the handlers as having no repositories, not as an
 * error.
 */
const REPOSITORIES = new Map(
  ["github", "gitlab", "bitbucket"].map((provider) => [provider, createRepositories(provider)]),
);

/**
 * The first two entries take their names from the pair; from index 2 on the fallback applies,
 * giving `feature/branch-2` to `feature/branch-24`.
 */
const BRANCHES = Array.from({ length: 25 }, (_, index) => ({
  name: ["main", "develop"][index] ?? `feature/branch-${index}`,
  commit_sha: `abc123${String(index).padStart(3, "0")}`,
  protected: index === 0,
  last_push_date: drawTime(7),
}));

const CHANGES: GitChange[] = [
  { path: "src/components/greeting.ts", status: "UPDATED" },
  { path: "src/utils/format-name.ts", status: "ADDED" },
  { path: "src/old-greeting.ts", status: "DELETED" },
];

const DIFF: GitDiff = {
  original: "function greet(name) {\n  return `Hello, ${name}`; }\n",
  modified:
    "function greet(name: string): string {\n  return `Hello, ${name}, and welcome back!`; }\n",
};

const compareStars = (one: MockRepository, other: MockRepository) =>
  other.stargazers_count - one.stargazers_count;
/**
 * ISO times in UTC sort as text in time order. Comparing `other` with `one` puts the latest push
 * first.
 */
const comparePushes = (one: MockRepository, other: MockRepository) =>
  other.pushed_at.localeCompare(one.pushed_at);

/**
 * An empty `part` matches any text, so a search without a query finds everything, up to its limit.
 */
const includes = (text: string, part: string) => text.toLowerCase().includes(part.toLowerCase());

/**
 * Fallbacks stand in for an absent parameter, not for one that is present but empty.
 */
const readQuery = (request: Request) => {
  const query = new URL(request.url).searchParams;
  return {
    text: (name: string, fallback = "") => query.get(name) ?? fallback,
    number: (name: string, fallback: number) =>
      Number.parseInt(query.get(name) ?? String(fallback), 10),
  };
};

const REPOSITORY_REQUIRED = "Repository parameter is required";

export const gitHandlers = [
  http.get("*/api/user/repositories", async ({ request }) => {
    await delay(500);
    const query = readQuery(request);
    const provider = query.text("selected_provider");
    if (!provider)
      return HttpResponse.json("Git provider token required. (such as GitHub).", { status: 401 });

    // A sort name other than these two finds no comparison and leaves the list in id order.
    const order = { pushed: comparePushes, stars: compareStars }[query.text("sort", "pushed")];
    const all = REPOSITORIES.get(provider) ?? [];
    // `toSorted` copies, so the shared list keeps its order for later requests.
    const sorted = order ? all.toSorted(order) : all;
    const installation = query.text("installation_id");
    // Installation 2 starts at 40 and so offers entries 40 to 59 of the sorted GitHub list. An id
    // that is not a number counts as 0.
    const first = 20 * (Number.parseInt(installation, 10) || 0);
    const offered =
      installation && provider === "github" ? sorted.slice(first, first + 20) : sorted;

    const page = query.number("page", 1);
    const size = query.number("per_page", 30);
    const repositories = offered.slice((page - 1) * size, page * size);
    const lastPage = Math.ceil(offered.length / size);
    // Targets outside the range are dropped. With 120 repositories, 30 a page and page 1,
    // `lastPage` is 4: `prev` would be 0 and goes, while `next` 2, `last` 4 and `first` 1 stay.
    const links = [
      ["prev", page - 1] as const,
      ["next", page + 1] as const,
      ["last", lastPage] as const,
      ["first", 1] as const,
    ].filter(([, to]) => to >= 1 && to <= lastPage);
    // Travels as a field of the first repository on the page. A list that fits on one page has
    // just `last` and `first`, so more than two links means there is another page to go to.
    const link_header = links
      .map(
        ([relation, to]) =>
          `</api/user/repositories?page=${to}&per_page=${size}>; rel="${relation}"`,
      )
      .join(", ");
    return HttpResponse.json(
      repositories.map((repository, index) =>
        index === 0 && links.length > 2 ? { ...repository, link_header } : repository,
      ),
    );
  }),
  http.get("*/api/user/search/repositories", async ({ request }) => {
    await delay(300);
    const query = readQuery(request);
    const provider = query.text("selected_provider");
    if (!provider) return HttpResponse.json("Git provider token required.", { status: 401 });
    const found = (REPOSITORIES.get(provider) ?? []).filter(({ full_name }) =>
      includes(full_name, query.text("query")),
    );
    if (query.text("sort", "stars") === "stars") {
      // Sorting in place leaves the shared list alone, because `filter` has made a new array.
      found.sort(compareStars);
      if (query.text("order", "desc") !== "desc") found.reverse();
    }
    // Cut after sorting, so the default answer holds the five with the most stars.
    return HttpResponse.json(found.slice(0, query.number("per_page", 5)));
  }),
  http.get("*/api/user/repository/branches", async ({ request }) => {
    await delay(300);
    const query = readQuery(request);
    if (!query.text("repository")) return HttpResponse.json(REPOSITORY_REQUIRED, { status: 400 });
    const page = query.number("page", 1);
    const size = query.number("per_page", 30);
    // With 25 branches and 10 a page, page 2 holds entries 10 to 19 and has a next page, as 20 <
    // 25; page 3 holds the last five and has none.
    return HttpResponse.json({
      branches: BRANCHES.slice((page - 1) * size, page * size),
      has_next_page: page * size < BRANCHES.length,
      current_page: page,
      per_page: size,
      total_count: BRANCHES.length,
    });
  }),
  http.get("*/api/user/search/branches", async ({ request }) => {
    await delay(200);
    const query = readQuery(request);
    if (!query.text("repository")) return HttpResponse.json(REPOSITORY_REQUIRED, { status: 400 });
    const found = BRANCHES.filter(({ name }) => includes(name, query.text("query")));
    return HttpResponse.json(found.slice(0, query.number("per_page", 30)));
  }),
  http.get("*/api/git/changes", () => HttpResponse.json(CHANGES)),
  http.get("*/api/git/diff", () => HttpResponse.json(DIFF)),
];
