/*
 * Answers requests for the status of a pull request out of a fixed table, which nothing here
 * changes. The number in the address picks the row, and the owner and repository go into the
 * answer as they came.
 */
import type { PullRequestStatus } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { refuse } from "./refuse.ts";

type Row = Pick<PullRequestStatus, "title" | "state" | "draft" | "checks">;

/** By number alone: any repository has them. */
const PULL_REQUESTS: Partial<Record<string, Row>> = {
  420: { title: "Write the install guide", state: "open", draft: false, checks: "success" },
  57: { title: "Describe the settings", state: "open", draft: false, checks: "failure" },
  412: { title: "Shorten the README", state: "open", draft: false, checks: "pending" },
  61: { title: "Add screenshots", state: "open", draft: true, checks: "none" },
  398: { title: "Mend the links", state: "merged", draft: false, checks: "success" },
  405: { title: "Try another theme", state: "closed", draft: false, checks: "none" },
};

export const pullRequestHandlers = [
  http.get<{ owner: string; repo: string; number: string }>(
    "*/api/git/repositories/:owner/:repo/pull-requests/:number",
    ({ params: { owner, repo, number } }) => {
      // The parameter is text and must equal a key exactly: "412" finds a row, "0412" does not.
      const row = PULL_REQUESTS[number];
      if (!row) return refuse(404, "not found");
      const repository = `${owner}/${repo}`;
      // For "412" in acme/app the repository is "acme/app" and the number is 412, no longer text.
      // The row adds title, state, draft and checks.
      const status: PullRequestStatus = {
        repository,
        number: Number(number),
        url: `https://github.com/${repository}/pull/${number}`,
        ...row,
      };
      return HttpResponse.json(status);
    },
  ),
];
