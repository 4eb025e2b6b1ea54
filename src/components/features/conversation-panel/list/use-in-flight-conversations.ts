/*
 * Works out which launches, start tasks and failed first messages of the active backend and
 * organisation still need a place beside the listed conversations. A launch without a target
 * stays, one with a start task follows the polled tasks, and one with a conversation stays until
 * the list has caught up. A failed message stands in for the launch and the task that it belongs
 * to, so that nothing shows twice. An effect writes back to the launch store which launches are
 * settled.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { usePendingStartTasks } from "#/hooks/conversations/use-pending-start-tasks.ts";
import { getStartTaskId, toTaskConversationId } from "#/hooks/conversations/start-task-id.ts";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { isSameConversation } from "#/stores/conversation-aliases.ts";
import {
  type ConversationLaunch,
  isStartId,
  useConversationLaunchStore,
} from "#/stores/conversation-launch-store.ts";
import type { PendingMessage } from "#/stores/pending-message.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";

const MAX_START_TASKS = 10;

export type InFlightConversations = {
  launches: { launch: ConversationLaunch; hasFailed: boolean }[];
  /** First messages whose files couldn't be uploaded. They wait for the user in their conversation. */
  failedMessages: PendingMessage[];
  startTasks: { task: AppConversationStartTask; launch?: ConversationLaunch }[];
};

/**
 * A returned message without an error text doesn't count, nor does one that was sent to a
 * conversation already running.
 */
const hasFailedToStart = (message: PendingMessage): boolean =>
  message.isStartTaskMessage === true &&
  message.status === "returned" &&
  message.errorMessage !== undefined;

/** Whether the launch has become a conversation, without a start task in between or after it. */
const isConversationId = (targetId: string | undefined): targetId is string =>
  targetId !== undefined && !isStartId(targetId);

/** What this tab has started and the list doesn't show yet, on the active backend. */
export function useInFlightConversations(listedIds: ReadonlySet<string>): InFlightConversations {
  const queryClient = useQueryClient();
  const { backend, orgId } = useActiveBackend();
  // Both must match: the same backend with another organisation is another place.
  const isHere = (origin: { backendId: string; orgId: string | null }) =>
    origin.backendId === backend.id && origin.orgId === orgId;
  const { tasks, unresolvedIds, failedIds } = usePendingStartTasks(MAX_START_TASKS, listedIds);
  const launches = useConversationLaunchStore((store) => store.launches);
  const pendingMessages = usePendingMessageStore((store) => store.pendingMessages);

  const launchesHere = Object.values(launches).flatMap((launch) =>
    launch && isHere(launch) ? launch : [],
  );
  // Runs after each render, as it has no dependency list: whether a list is being fetched is read
  // from the query client. Launches already marked are passed over, so an update can't set off the
  // next one without end.
  useEffect(() => {
    // While a list is being fetched, the conversation may still turn up in it. When none is,
    // waiting is pointless, and the launch counts as listed even if its conversation isn't among
    // the ids.
    const isListOnItsWay = queryClient.isFetching({ queryKey: CONVERSATION_QUERY_KEYS.lists }) > 0;
    for (const { id, targetId, isListed } of launchesHere) {
      if (isListed || !isConversationId(targetId)) continue;
      // It stays so: a conversation that is deleted later must not begin anew.
      if (listedIds.has(targetId) || !isListOnItsWay) {
        useConversationLaunchStore.getState().update(id, { isListed: true });
      }
    }
  });
  const failedMessages = pendingMessages.filter(
    (message) => isHere(message) && hasFailedToStart(message),
  );
  // Asked below with the id made from the task and with the conversation's own, since the message
  // may stand under either.
  const isToldByMessage = (id: string) =>
    failedMessages.some(({ conversationId }) => isSameConversation(conversationId, id));

  return {
    launches: launchesHere
      .filter(({ targetId, isListed }) => {
        // No start task and no conversation yet, so nothing else could show this launch, not even
        // when it has failed.
        if (!targetId) return true;
        if (isConversationId(targetId)) return !isListed && !listedIds.has(targetId);
        return unresolvedIds.has(getStartTaskId(targetId) ?? "") && !isToldByMessage(targetId);
      })
      .map((launch) => ({
        launch,
        hasFailed: Boolean(launch.error) || failedIds.has(getStartTaskId(launch.targetId) ?? ""),
      })),
    failedMessages,
    startTasks: tasks
      .filter(
        ({ id, app_conversation_id }) =>
          !isToldByMessage(toTaskConversationId(id)) && !isToldByMessage(app_conversation_id ?? ""),
      )
      .map((task) => ({
        task,
        launch: launchesHere.find(({ targetId }) => targetId === toTaskConversationId(task.id)),
      })),
  };
}
