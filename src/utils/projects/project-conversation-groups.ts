/*
 * Sorts a project's conversations into the groups of a list and words their state. The group comes
 * from the conversation's attention, except that an idle one with a pull request ready for the
 * user moves up to "needs_you". The label is worked out separately, from the execution status
 * first.
 */
import type {
  ProjectConversation,
  PullRequestReference,
  PullRequestStatus,
} from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  getAutoResolvedLabel,
  parseResolveNote,
} from "#/utils/conversations/conversation-tag-flags.ts";
import { formatPullRequestKey } from "#/utils/git/format-pull-request-key.ts";
import { pullRequestDisplayState } from "./pull-request-state.ts";

export type ProjectConversationGroup = "needs_you" | "working" | "idle" | "resolved";

/** By `formatPullRequestKey`. */
export type PullRequestStatuses = ReadonlyMap<string, PullRequestStatus>;

/**
 * A group takes in every attention that it lists, so "asking" lands under "needs_you".
 */
export const PROJECT_CONVERSATION_GROUPS: readonly {
  id: ProjectConversationGroup;
  label: I18nKey;
  attention: readonly ProjectConversation["attention"][];
}[] = [
  {
    id: "needs_you",
    label: I18nKey.PROJECTS$GROUP_NEEDS_YOU,
    attention: ["needs_you", "asking"],
  },
  { id: "working", label: I18nKey.PROJECTS$GROUP_WORKING, attention: ["working"] },
  { id: "idle", label: I18nKey.PROJECTS$GROUP_IDLE, attention: ["idle"] },
  { id: "resolved", label: I18nKey.PROJECTS$GROUP_RESOLVED, attention: ["resolved"] },
];

/** The first that only waits for the user; while its conversation still works, none does. */
export function findReadyPullRequest(
  { attention, pull_requests }: ProjectConversation,
  statuses: PullRequestStatuses,
): PullRequestReference | undefined {
  if (attention !== "idle") return undefined;
  // A pull request whose status isn't in the map counts as "unknown", and so never as ready.
  return pull_requests.find(
    (reference) =>
      pullRequestDisplayState(statuses.get(formatPullRequestKey(reference))) === "ready",
  );
}

export function projectConversationGroup(
  conversation: ProjectConversation,
  statuses: PullRequestStatuses,
): ProjectConversationGroup {
  // Must come before the lookup, which would put the same conversation under "idle".
  if (findReadyPullRequest(conversation, statuses)) return "needs_you";
  const group = PROJECT_CONVERSATION_GROUPS.find(({ attention }) =>
    attention.includes(conversation.attention),
  );
  // An attention that no group lists still gets a place.
  return group?.id ?? "idle";
}

/**
 * Looks at the attention alone: an idle conversation with a ready pull request is in the group
 * "needs_you", yet gives false here.
 */
export const isNeedsYouConversation = ({ attention }: ProjectConversation): boolean =>
  attention === "needs_you" || attention === "asking";

/** Why nothing is left for the user, if the server has decided so and says why. */
export function getAutoResolvedReason({ attention, resolved, resolve_note }: ProjectConversation) {
  // Holds false or the parsed note; whatever is falsy becomes null below.
  const note = attention === "resolved" && resolved === "auto" && parseResolveNote(resolve_note);
  return note ? getAutoResolvedLabel(note) : null;
}

export function projectConversationStateLabel({
  execution_status,
  attention,
}: ProjectConversation): I18nKey {
  // The execution status outranks the attention: a resolved conversation that ended in "error" is
  // labelled as an error. Only a status not named here leaves the choice to the attention.
  switch (execution_status) {
    case "waiting_for_confirmation":
      return I18nKey.PROJECTS$STATE_WAITING_APPROVAL;
    case "error":
      return I18nKey.PROJECTS$STATE_ERROR;
    case "stuck":
      return I18nKey.PROJECTS$STATE_STUCK;
    case "paused":
      return I18nKey.PROJECTS$STATE_PAUSED;
    case "running":
      return I18nKey.PROJECTS$GROUP_WORKING;
    default:
      if (attention === "asking") return I18nKey.PROJECTS$STATE_ASKED;
      return attention === "resolved"
        ? I18nKey.PROJECTS$GROUP_RESOLVED
        : I18nKey.PROJECTS$STATE_IDLE;
  }
}
