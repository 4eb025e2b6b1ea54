import type { PullRequestStatus } from "@velquin/agent-server-client";
import { z } from "zod";
import { ApiError } from "../../../server-kit/src/http/route.ts";

const PullRequest = z.object({
  number: z.number(),
  title: z.string(),
  html_url: z.string(),
  state: z.enum(["open", "closed"]),
  merged_at: z.string().nullish(),
  draft: z.boolean().default(false),
  head: z.object({ sha: z.string() }),
});
const CheckRuns = z.object({
  check_runs: z.array(z.object({ status: z.string(), conclusion: z.string().nullish() })),
});
const CommitStatus = z.object({
  state: z.string(),
  statuses: z.array(z.unknown()),
});

const PASSED = ["success", "neutral", "skipped"];
const TIMEOUT_MS = 20_000;

type Wanted = { owner: string; repo: string; number: string };
type Host = { address: string; token: string | null };

/** Public ones can be read without a token. */
export async function readPullRequest(
  { owner, repo, number }: Wanted,
  { address, token }: Host,
): Promise<PullRequestStatus> {
  const isName = [owner, repo].every((name) => /^[\w.-]+$/.test(name) && !/^\.+$/.test(name));
  if (!isName || !/^\d+$/.test(number)) throw new ApiError(404, "not found");
  const base = `${address}/repos/${owner}/${repo}`;
  const found = PullRequest.parse(await ask(`${base}/pulls/${number}`, token));
  const commit = `${base}/commits/${found.head.sha}`;
  const [runs, status] = await Promise.all([
    ask(`${commit}/check-runs?per_page=100`, token, { check_runs: [] }).then((answer) =>
      CheckRuns.parse(answer),
    ),
    ask(`${commit}/status`, token, { state: "pending", statuses: [] }).then((answer) =>
      CommitStatus.parse(answer),
    ),
  ]);
  return {
    repository: `${owner}/${repo}`,
    number: found.number,
    title: found.title,
    url: found.html_url,
    state: found.merged_at ? "merged" : found.state,
    draft: found.draft,
    checks: summarise([
      ...runs.check_runs.map((run) => (run.status === "completed" ? run.conclusion : "pending")),
      // Without any status the host calls the commit "pending".
      ...(status.statuses.length > 0 ? [status.state] : []),
    ]),
  };
}

function summarise(results: (string | null | undefined)[]): PullRequestStatus["checks"] {
  if (results.length === 0) return "none";
  if (results.some((result) => result !== "pending" && !PASSED.includes(result ?? ""))) {
    return "failure";
  }
  return results.includes("pending") ? "pending" : "success";
}

/** A token may be good for the pull request, but not for its checks: `whenForbidden` stands for these. */
async function ask(address: string, token: string | null, whenForbidden?: unknown) {
  const answer = await fetch(address, {
    headers: {
      Accept: "application/vnd.github+json",
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    signal: AbortSignal.timeout(TIMEOUT_MS),
    // A redirect could carry the token to another host.
    redirect: "error",
  }).catch(() => {
    throw new ApiError(502, `${new URL(address).host} could not be reached.`);
  });
  if (answer.status === 404) throw new ApiError(404, "not found");
  if (answer.status === 403 && whenForbidden) return whenForbidden;
  // Not with the host's own status: a 401 from here would mean a wrong session key.
  if (!answer.ok) throw new ApiError(502, `${new URL(address).host} answered ${answer.status}.`);
  return answer.json() as Promise<unknown>;
}
