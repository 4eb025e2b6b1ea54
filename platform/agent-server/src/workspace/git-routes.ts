/*
 * Answers the questions of a client about git: changes, diffs, commits, repositories at a provider
 * and pull requests. A handler reads its parameters and leaves the work to the function for it.
 * Lists of changes in the working tree and of commits are empty for a folder outside of any
 * repository, while the other routes let that failure through.
 */
import { statSync } from "node:fs";
import { jsonRoute } from "../../../server-kit/src/http/json-route.ts";
import { ApiError, type Route } from "../../../server-kit/src/http/route.ts";
import { commitChanges, workingTreeChanges } from "./git-changes.ts";
import { readGitCommits } from "./git-commits.ts";
import { readGitDiff } from "./git-diff.ts";
import { wantedPath } from "./locate-path.ts";
import {
  findCommit,
  isOutsideRepository,
  openGitPlace,
} from "../../../server-kit/src/programs/run-git.ts";
import { readPullRequest } from "./read-pull-request.ts";
import { findToken, searchRepositories } from "./search-repositories.ts";

const MAX_COMMITS = 1000;

export function gitRoutes(home: string, readSecret: (name: string) => string | null): Route[] {
  // A route that lists something needs a folder. The diff route does not come through here, since
  // its path names a file that may have been deleted.
  const wantedPlace = async (query: URLSearchParams) => {
    const path = wantedPath(home, query);
    // A missing path gives undefined instead of an exception, so it ends in the same 404 as a path
    // that is a file.
    if (statSync(path, { throwIfNoEntry: false })?.isDirectory()) return openGitPlace(path);
    throw new ApiError(404, `The folder ${path} does not exist.`);
  };

  return [
    jsonRoute("GET", "/api/git/changes", ({ query }) =>
      orOutside([], wantedPlace(query).then(workingTreeChanges)),
    ),
    jsonRoute("GET", "/api/git/diff", ({ query }) =>
      readGitDiff(wantedPath(home, query), query.get("commit")),
    ),
    jsonRoute("GET", "/api/git/commits", ({ query }) => {
      // A request for 5000 commits gets at most 1000; it is not refused.
      const limit = Math.min(wantedNumber(query, "limit", 50), MAX_COMMITS);
      const none = { commits: [], has_more: false };
      const answer = wantedPlace(query).then((place) => readGitCommits(place, limit));
      return orOutside(none, answer);
    }),
    jsonRoute("GET", "/api/git/commits/:sha/changes", async ({ query, params }) => {
      const place = await wantedPlace(query);
      // What the caller sent goes through findCommit first, so that git is given a commit that was
      // found and not the raw text, which might look like an option.
      return commitChanges(place, await findCommit(place, params.sha ?? ""));
    }),
    jsonRoute("GET", "/api/git/repositories/search", ({ query }) => {
      const search = {
        provider: query.get("provider") ?? "",
        query: query.get("query") ?? "",
        limit: wantedNumber(query, "limit", 30),
        pageId: query.get("page_id"),
      };
      return searchRepositories(search, readSecret);
    }),
    jsonRoute(
      "GET",
      "/api/git/repositories/:owner/:repo/pull-requests/:number",
      ({ params, query }) => {
        // The path does not tell the provider, so the query must, and only one is supported.
        if (query.get("provider") !== "github") throw new ApiError(404, "not found");
        const { owner = "", repo = "", number = "" } = params;
        const token = findToken("github", readSecret);
        return readPullRequest(
          { owner, repo, number },
          { address: "https://api.github.com", token },
        );
      },
    ),
  ];
}

function wantedNumber(query: URLSearchParams, name: string, otherwise: number): number {
  // A missing parameter takes the default. An empty one becomes 0, "abc" becomes NaN and "2.5" is
  // no integer: all three are refused.
  const value = Number(query.get(name) ?? otherwise);
  if (Number.isInteger(value) && value > 0) return value;
  throw new ApiError(400, `${name} is a whole number above 0.`);
}

/** A folder without a repository has no history, which is no failure. */
async function orOutside<Answer>(otherwise: Answer, answer: Promise<Answer>): Promise<Answer> {
  // Only the one failure is replaced. A missing folder, for example, still reaches the caller as a
  // 404.
  return answer.catch((error) => {
    if (isOutsideRepository(error)) return otherwise;
    throw error;
  });
}
