/*
 * Writes a pull request reference as one string, such as `owner/repo#7`.
 */
import type { PullRequestReference } from "@velquin/agent-server-client";

export const formatPullRequestKey = ({ owner, repo, number }: PullRequestReference): string =>
  `${owner}/${repo}#${number}`;
