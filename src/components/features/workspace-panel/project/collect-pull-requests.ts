/*
 * Folds the pull requests of a project's coordinator and conversations into one list without
 * repeats, in the order of first mention.
 */
import type { ProjectConversations, PullRequestReference } from "@velquin/agent-server-client";
import { formatPullRequestKey } from "#/utils/git/format-pull-request-key.ts";

export type ProjectPullRequest = {
  key: string;
  reference: PullRequestReference;
  /** The conversation that has named it first, the coordinator before all others. */
  openerId: string;
};

export function collectPullRequests({
  coordinator,
  conversations,
}: ProjectConversations): ProjectPullRequest[] {
  const found = new Map<string, ProjectPullRequest>();
  // A missing coordinator becomes an empty array, which flat() dissolves, so the loop then starts
  // with the conversations.
  for (const { conversation_id, pull_requests } of [coordinator ?? [], conversations].flat()) {
    for (const reference of pull_requests) {
      const key = formatPullRequestKey(reference);
      if (!found.has(key)) found.set(key, { key, reference, openerId: conversation_id });
    }
  }
  // A Map yields its values in the order of insertion, and a repeated key is not set again, so
  // later mentions don't move an entry.
  return [...found.values()];
}
