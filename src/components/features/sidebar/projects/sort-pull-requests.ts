/*
 * Sorts pull requests by the place of their display state in PULL_REQUEST_STATE_ORDER, looking up
 * each status by the formatted key of its reference.
 */
import type { PullRequestReference } from "@velquin/agent-server-client";
import { formatPullRequestKey } from "#/utils/git/format-pull-request-key.ts";
import type { PullRequestStatuses } from "#/utils/projects/project-conversation-groups.ts";
import {
  PULL_REQUEST_STATE_ORDER,
  pullRequestDisplayState,
} from "#/utils/projects/pull-request-state.ts";

/** What wants the user's eyes comes first. */
export function sortPullRequests(
  references: readonly PullRequestReference[],
  statuses: PullRequestStatuses,
): PullRequestReference[] {
  // A state that the order lacks gets -1 and so comes before all others.
  const getRank = (reference: PullRequestReference) =>
    PULL_REQUEST_STATE_ORDER.indexOf(
      pullRequestDisplayState(statuses.get(formatPullRequestKey(reference))),
    );
  // toSorted leaves the input untouched and is stable, so equal ranks keep their order.
  return references.toSorted((a, b) => getRank(a) - getRank(b));
}
