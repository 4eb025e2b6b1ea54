import {
  AgentServerClient,
  type PullRequestReference,
  type PullRequestStatus,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** Of a pull request on GitHub. */
export async function fetchPullRequestStatus({
  owner,
  repo,
  number,
}: PullRequestReference): Promise<PullRequestStatus> {
  const repository = `${encodePathSegment(owner)}/${encodePathSegment(repo)}`;
  const path = `/api/git/repositories/${repository}/pull-requests/${number}`;
  const client = new AgentServerClient(getAgentServerClientOptions());
  return client.get(path, { params: { provider: "github" } });
}
