import { AgentServerClient, type PullRequestStatus } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** A pull request on GitHub. */
export type PullRequestRef = { owner: string; repo: string; number: number };

export async function fetchPullRequestStatus({
  owner,
  repo,
  number,
}: PullRequestRef): Promise<PullRequestStatus> {
  const repository = `${encodePathSegment(owner)}/${encodePathSegment(repo)}`;
  const path = `/api/git/repositories/${repository}/pull-requests/${number}`;
  const client = new AgentServerClient(getAgentServerClientOptions());
  return client.get(path, { params: { provider: "github" } });
}
