/*
 * Turns the raw arguments of a launch call into checked parameters, or into an error with guidance
 * for the agent. Texts are trimmed first, then the checks run in a fixed order and the first that
 * fails decides the answer. Callers can tell the two results apart by `status`, which only the
 * error has.
 */
import type { QueryClient } from "@tanstack/react-query";
import {
  CHILD_CONVERSATION_ISOLATIONS,
  CHILD_CONVERSATION_TARGETS,
} from "#/constants/child-conversation.ts";

export type ChildConversationIsolation = (typeof CHILD_CONVERSATION_ISOLATIONS)[number];

export type LaunchCall = { parentId: string; toolCallId: string; queryClient: QueryClient };

/** Where this browser notes which start of a cloud is the one that the call has led to. */
export const getCloudStartKey = ({ parentId, toolCallId }: Omit<LaunchCall, "queryClient">) =>
  `velquin-child-conversation-start:${parentId}/${toolCallId}`;

/** What the agent is told of a launch that failed, and what it can do about it. */
export type ChildConversationLaunchError = { status: "error"; error: string; guidance: string };

/**
 * After validation `task` is trimmed and not empty, a local target has neither repository nor
 * branch, and a branch comes with a repository.
 */
export type ChildConversationParams = {
  target: (typeof CHILD_CONVERSATION_TARGETS)[number];
  task: string;
  title: string | null;
  repository: string | null;
  branch: string | null;
  isolation: ChildConversationIsolation;
};

export const toLaunchError = (error: string, guidance: string): ChildConversationLaunchError => ({
  status: "error",
  error,
  guidance,
});

/** An argument that only holds white space counts as left out. */
const readText = (value: unknown): string | null =>
  (typeof value === "string" && value.trim()) || null;

export function validateChildConversationParams(
  call: Record<string, unknown>,
): ChildConversationParams | ChildConversationLaunchError {
  // Compared as given, without trimming. `find` also narrows the unknown value to one of the known
  // targets.
  const target = CHILD_CONVERSATION_TARGETS.find((known) => known === call.target);
  const task = readText(call.task);
  const repository = readText(call.repository);
  const branch = readText(call.branch);
  // Kept apart from `isolation`, whose default would make a cloud call that left it out look as if
  // it had passed one.
  const wantedIsolation = readText(call.isolation);
  const isolation = CHILD_CONVERSATION_ISOLATIONS.find(
    (known) => known === (wantedIsolation ?? "worktree"),
  );

  if (!target) {
    return toLaunchError(
      `Unknown target ${JSON.stringify(call.target)}.`,
      '`target` must be exactly "local" or "cloud". Nothing was launched — call launch_child_conversation again with a valid target.',
    );
  }
  if (!task) {
    return toLaunchError(
      "`task` is empty.",
      "`task` must be a self-contained brief: the child conversation cannot see this one, so state the goal, constraints and expected output.",
    );
  }
  // This comes before the check for a lone branch: a local call with only `branch` is told to drop
  // it, not to add a repository.
  if (target === "local" && (repository || branch)) {
    return toLaunchError(
      '`repository`/`branch` were passed with target="local".',
      'A local child always runs in this conversation\'s workspace. Drop `repository` and `branch`, or use target="cloud" to run against a repository in a Cloud sandbox.',
    );
  }
  if (target === "cloud" && wantedIsolation) {
    return toLaunchError(
      '`isolation` was passed with target="cloud".',
      'Cloud children always run in their own isolated sandbox. Drop `isolation`, or use target="local" to choose between "worktree" and "shared".',
    );
  }
  if (branch && !repository) {
    return toLaunchError(
      "`branch` was passed without `repository`.",
      'Pass `repository` as "owner/repo" alongside `branch`, or drop `branch` to use the repository\'s default branch.',
    );
  }
  // Only a local call with a wrong value fails here, since cloud calls that name an isolation were
  // refused above. The message shows the trimmed value: `" none "` is reported as "none".
  if (!isolation) {
    return toLaunchError(
      `Unknown isolation ${JSON.stringify(wantedIsolation)}.`,
      '`isolation` must be exactly "worktree" or "shared". Nothing was launched — call launch_child_conversation again with a valid isolation.',
    );
  }
  // A cloud call also carries "worktree" here, merely from the default.
  return { target, task, title: readText(call.title), repository, branch, isolation };
}
