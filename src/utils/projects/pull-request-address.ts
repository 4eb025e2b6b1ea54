import type { PullRequestReference, PullRequestStatus } from "@velquin/agent-server-client";
import { isWebAddress } from "#/utils/data/is-web-address.ts";
import { getPullRequestUrl } from "#/utils/git/git-web-urls.ts";

/** Where GitHub says that the pull request is now, else where it was when an agent named it. */
export const pullRequestAddress = (
  { owner, repo, number }: PullRequestReference,
  status?: PullRequestStatus,
): string =>
  isWebAddress(status?.url) ? status.url : getPullRequestUrl(number, "github", `${owner}/${repo}`);
