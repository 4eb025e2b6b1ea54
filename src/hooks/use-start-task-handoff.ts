import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { withBackendSelectionParams } from "#/api/backend-registry/selection-links.ts";
import {
  getStoredConversationMetadata,
  setStoredConversationMetadata,
  toPluginCoordinates,
} from "#/api/conversation-metadata-store.ts";
import { isActiveEnvironment } from "#/api/conversation-service/assert-active-environment.ts";
import { useNavigation } from "#/context/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { refreshConversationLists } from "#/hooks/launch/refresh-conversation-lists.ts";
import { toTaskConversationId } from "#/hooks/launch/start-task-id.ts";
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { trackCloudConversationReady } from "#/services/cloud-funnel-analytics.ts";
import {
  consumeBranchNavigation,
  registerConversationAlias,
  setBranchNavigation,
  unregisterConversationAlias,
} from "#/stores/conversation-aliases.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { usePendingTaskAttachmentsStore } from "#/stores/pending-task-attachments-store.ts";
import { sessionActivityKey, useSessionActivityStore } from "#/stores/session-activity-store.ts";
import type { AppConversationStartTask } from "#/types/app-conversation.ts";
import {
  consumePendingTaskDraft,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** The cloud doesn't tell later which plugins a conversation began with. */
export function copyStartTaskPluginsToMetadata(
  { request }: AppConversationStartTask,
  conversationId: string,
): void {
  if (!request.plugins?.length) return;
  const stored = getStoredConversationMetadata(conversationId);
  setStoredConversationMetadata(conversationId, {
    ...stored,
    selected_repository: stored?.selected_repository ?? request.selected_repository ?? null,
    selected_branch: stored?.selected_branch ?? request.selected_branch ?? null,
    git_provider: stored?.git_provider ?? request.git_provider ?? null,
    plugins: request.plugins.map(toPluginCoordinates),
  });
}

/** Lists show the start until they have the conversation itself, and must not show both. */
function noteInLaunches(
  { backend, orgId }: ActiveBackend,
  targetId: string,
  conversationId: string,
) {
  const { launches, update } = useConversationLaunchStore.getState();
  const launch = Object.values(launches).find(
    (entry) =>
      entry?.targetId === targetId && entry.backendId === backend.id && entry.orgId === orgId,
  );
  if (launch) update(launch.id, { conversationId });
}

type Handoff = {
  task: AppConversationStartTask;
  conversationId: string;
  queryClient: QueryClient;
  /** Whether the user is still where the task ran. */
  isShown: () => boolean;
  open: (path: string) => unknown;
};

/** Sends what has waited for the conversation, and takes the user there if they still wait for it. */
async function handOffStartTask(handoff: Handoff): Promise<void> {
  const { task, conversationId, queryClient, isShown, open } = handoff;
  const taskConversationId = toTaskConversationId(task.id);
  trackCloudConversationReady(task.id, conversationId);
  copyStartTaskPluginsToMetadata(task, conversationId);
  refreshConversationLists(queryClient);
  const environment = getActiveBackend();
  noteInLaunches(environment, taskConversationId, conversationId);

  const isSent = await flushPendingTaskAttachments(task.id, conversationId).then(
    () => true,
    () => false,
  );
  if (!isActiveEnvironment(environment) || !isShown()) return;
  if (isSent) {
    registerConversationAlias(conversationId, taskConversationId);
    setBranchNavigation(taskConversationId, conversationId);
    const draftMessage = consumePendingTaskDraft(task.id);
    if (draftMessage) setConversationState(conversationId, { draftMessage });
  } else {
    // The conversation's page gives back what could not be sent.
    const waiting = usePendingTaskAttachmentsStore.getState().byTaskId[task.id];
    if (!waiting?.recoverInConversation) return;
  }
  const path = `/conversations/${encodePathSegment(conversationId)}`;
  open(withBackendSelectionParams(path, environment));
}

/** The message that was shown beside the start task goes on waiting in the conversation. */
function useArrivalFromStartTask(conversationId: string | null | undefined): void {
  useLayoutEffect(() => {
    const arrival = conversationId ? consumeBranchNavigation(conversationId) : null;
    if (!arrival) return;
    const { fromConversationId, toConversationId } = arrival;
    usePendingMessageStore.getState().reassignPendingMessages(fromConversationId, toConversationId);
    unregisterConversationAlias(toConversationId);
  }, [conversationId]);
}

function useStartTaskActivity(taskId: string | null, task: AppConversationStartTask | null) {
  const { backend, orgId } = useActiveBackend();
  const record = useEffectEvent(() => {
    if (!taskId) return;
    const { entries, begin, observe, transfer } = useSessionActivityStore.getState();
    const keyOf = (id: string) => sessionActivityKey(backend.id, orgId, id);
    const key = keyOf(toTaskConversationId(taskId));
    begin(key, "initialize");
    if (!task) return;
    observe(key, task.status, task.sandbox_from_warm_pool ?? undefined);
    if (task.status !== "READY" || !task.app_conversation_id) return;
    const conversationKey = keyOf(task.app_conversation_id);
    // Whoever comes back to the task's address later must not undo what happened since.
    if (!entries[conversationKey]) transfer(key, conversationKey);
  });
  useLayoutEffect(() => record(), [taskId, task]);
}

/** Follows the open conversation's start task, and moves on to the conversation once there is one. */
export function useStartTaskHandoff() {
  const startTask = useConversationStartTask();
  const { taskId, task = null } = startTask;
  const { conversationId } = useOptionalConversationId();
  const queryClient = useQueryClient();
  const { navigate } = useNavigation();
  useArrivalFromStartTask(conversationId);
  useStartTaskActivity(taskId, task);

  const shownTaskId = useRef<string | null>(null);
  const handedOffTaskId = useRef<string | null>(null);
  useLayoutEffect(() => {
    shownTaskId.current = taskId;
    return () => {
      shownTaskId.current = null;
      // Whoever has left before the end is taken to the conversation when they come back.
      handedOffTaskId.current = null;
    };
  }, [taskId]);

  const handOff = useEffectEvent((readyTask: AppConversationStartTask, readyId: string) => {
    void handOffStartTask({
      task: readyTask,
      conversationId: readyId,
      queryClient,
      isShown: () => shownTaskId.current === readyTask.id,
      open: (path) => navigate(path, { replace: true }),
    });
  });
  useEffect(() => {
    if (task?.status !== "READY" || !task.app_conversation_id) return;
    if (handedOffTaskId.current === task.id) return;
    handedOffTaskId.current = task.id;
    handOff(task, task.app_conversation_id);
  }, [task]);
  return startTask;
}
