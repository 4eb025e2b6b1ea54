/*
 * Follows the conversation starts that the launch store holds for the active backend and
 * organisation, and gives those that the list doesn't show yet. Each followed task has a query
 * that polls until there is nothing more to wait for. What the tasks tell goes back into the
 * store: the conversation's id, and whether the list has had it. A listed launch is followed only
 * while its title is pending. Whenever a ready task or its title status changes, the conversation
 * lists and details are read again.
 */
import { type Query, useQueries, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { isRetryableError } from "#/api/with-retry.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { getStartTaskId } from "./start-task-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import {
  type ConversationLaunch,
  useConversationLaunchStore,
} from "#/stores/conversation-launch-store.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import { isTransitionalStatus } from "#/utils/conversations/execution-status.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";

const POLL_INTERVAL_MS = 3000;
const TITLE_POLL_INTERVAL_MS = 500;
const MAX_RETRIES = 3;

/**
 * Null is an answer without a task, while `undefined` means that no answer has come. Only the
 * first counts as failed by itself.
 */
type StartTask = AppConversationStartTask | null;
type StartTaskResult = { data?: StartTask; isError: boolean; isLoading: boolean };

/**
 * A start that has failed isn't waited for, even when its title still says pending.
 */
const isTitlePending = (task: StartTask | undefined): boolean =>
  task?.title_generation?.status === "pending" && task.status !== "ERROR";

/** Ends with the task, but not before its conversation has a title or none is to be expected any more. */
export function getStartTaskInterval(
  { state }: Pick<Query<StartTask>, "state">,
  now = Date.now(),
): number | false {
  const deadline = parseServerTimestamp(state.data?.title_generation?.deadline_at ?? "").getTime();
  // The title comes first, so its shorter interval also holds while the task itself still works.
  // Past the deadline only the task's status counts.
  if (isTitlePending(state.data) && now < deadline) return TITLE_POLL_INTERVAL_MS;
  return state.status !== "error" && isTransitionalStatus(state.data?.status) && POLL_INTERVAL_MS;
}

/** The indexes are those of the results. */
export const combineStartTaskQueries = (results: readonly StartTaskResult[]) => ({
  tasks: results.flatMap(({ data }) => data ?? []),
  unresolvedIndexes: results.flatMap(({ data }, index) => (data ? [] : index)),
  failedIndexes: results.flatMap(({ data, isError }, index) =>
    isError || data === null ? index : [],
  ),
  isLoading: results.some(({ isLoading }) => isLoading),
});

/** The starts of this tab that a cloud still prepares, or whose conversation the list doesn't show yet. */
export function usePendingStartTasks(limit: number, listedIds: ReadonlySet<string>) {
  const queryClient = useQueryClient();
  const active = useActiveBackend();
  const { backend, orgId } = active;
  const launches = useConversationLaunchStore((store) => store.launches);

  const taskIds: string[] = [];
  const launchesByTask = new Map<string, ConversationLaunch>();
  for (const launch of Object.values(launches)) {
    const taskId = getStartTaskId(launch?.targetId);
    if (!launch || taskId === null) continue;
    if (launch.backendId !== backend.id || launch.orgId !== orgId) continue;
    // This read doesn't subscribe to anything. The queries below bring the next render when a
    // followed task changes.
    const cached = queryClient.getQueryData<StartTask>(CONVERSATION_QUERY_KEYS.startTask(taskId));
    // A listed launch stays as long as its title is pending, since the title's arrival has to
    // refresh the list.
    if (launch.isListed && !isTitlePending(cached)) continue;
    taskIds.push(taskId);
    launchesByTask.set(taskId, launch);
  }
  // Keeps the last ones in the store's order: of a, b and c with a limit of 2, b and c. The limit
  // must be at least 1, as `slice(-0)` gives them all.
  const followedIds = taskIds.slice(-limit);

  const { tasks, unresolvedIndexes, failedIndexes, isLoading } = useQueries({
    queries: followedIds.map((taskId) => ({
      queryKey: CONVERSATION_QUERY_KEYS.startTask(taskId),
      queryFn: () => connect(active, AgentServerConversationService).getStartTask(taskId),
      enabled: offers(backend, "sandboxes"),
      // `failures` is 0 at the first failure, so there are up to three retries after the first
      // request.
      retry: (failures: number, error: Error) => failures < MAX_RETRIES && isRetryableError(error),
      refetchInterval: getStartTaskInterval,
      meta: { disableToast: true },
    })),
    combine: combineStartTaskQueries,
  });

  // The conversation is there, or has got its title: both are to be seen in the list at once.
  const news = tasks
    .filter(({ status }) => status === "READY")
    .map(({ id, title_generation }) => `${id}:${title_generation?.status ?? "legacy"}`)
    .join(" ");
  // `news` is a string such as "a:pending b:legacy", so the effect runs when a task gets ready or
  // its title status changes, and not after a poll that brings the same.
  useEffect(() => {
    if (!news) return;
    for (const queryKey of [CONVERSATION_QUERY_KEYS.lists, CONVERSATION_QUERY_KEYS.details]) {
      void queryClient.invalidateQueries({ queryKey });
    }
  }, [news, queryClient]);

  // Runs after every render, as the map of launches is built anew in each, and the tasks or the
  // listed ids may have changed.
  useEffect(() => {
    for (const { id, app_conversation_id: conversationId } of tasks) {
      const launch = launchesByTask.get(id);
      if (!launch || !conversationId) continue;
      // Once it was listed it stays so: a conversation that is deleted later must not begin anew.
      const isListed = launch.isListed || listedIds.has(conversationId);
      useConversationLaunchStore.getState().update(launch.id, { conversationId, isListed });
    }
  });

  // The queries were made from `followedIds` in its order, so an index finds its task id there. A
  // task that was read once and then fails is among the failed ones, but not among the unresolved
  // ones.
  const toTaskIds = (indexes: readonly number[]) =>
    new Set(indexes.flatMap((index) => followedIds[index] ?? []));
  // The listed ids are looked at here as well as the mark, so a task goes in the very render in
  // which its conversation appears, before the effect has written to the store.
  return {
    tasks: tasks.filter(
      ({ id, app_conversation_id }) =>
        !launchesByTask.get(id)?.isListed && !listedIds.has(app_conversation_id ?? ""),
    ),
    unresolvedIds: toTaskIds(unresolvedIndexes),
    failedIds: toTaskIds(failedIndexes),
    isLoading,
  };
}
