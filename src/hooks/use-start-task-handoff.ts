/*
 * Carries the open conversation's start task over to the conversation it produces. While the task
 * runs, its status goes into the session activity store under the task's id. Once the task is
 * READY and names a conversation, an effect hands plugins, launch entry, automation setup,
 * attachments and draft to the conversation's id, then replaces the address. A ref holds the id of
 * the task already handed off, so new data for the same task doesn't repeat this.
 */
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
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { refreshConversationLists } from "#/hooks/conversations/refresh-conversation-lists.ts";
import { toTaskConversationId } from "#/hooks/conversations/start-task-id.ts";
import { moveAutomationSetup } from "#/hooks/launch/hand-over-automation-setup.ts";
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";
import { flushPendingTaskAttachments } from "#/hooks/sending/flush-pending-task-attachments.ts";
import { trackCloudConversationReady } from "#/services/cloud-funnel-analytics.ts";
import { isAutomationSetupHandedOff } from "#/stores/automation-setup-handoffs.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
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
  // A start without plugins leaves the stored metadata as it is, so a plugin list already there
  // isn't overwritten.
  if (!request.plugins?.length) return;
  const stored = getStoredConversationMetadata(conversationId);
  // What is stored wins for repository, branch and provider, and the request only fills gaps:
  // stored "dev" and requested "main" give "dev". The plugins come from the request alone.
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
  // All three must agree, as the same target id under another backend or organisation is a
  // different launch. Without a match nothing is updated.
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
  open: (path: string) => unknown;
};

/** Sends what has waited for the conversation, and takes the user there. */
function handOffStartTask({ task, conversationId, queryClient, open }: Handoff): void {
  const startId = toTaskConversationId(task.id);
  const environment = getActiveBackend();
  trackCloudConversationReady(task.id, conversationId);
  copyStartTaskPluginsToMetadata(task, conversationId);
  refreshConversationLists(queryClient);
  noteInLaunches(environment, startId, conversationId);
  if (isAutomationSetupHandedOff(startId)) void moveAutomationSetup(startId, conversationId);
  // Not awaited: the draft and the move to the conversation don't wait for the attachments.
  void flushPendingTaskAttachments(startId, conversationId);

  // Looked up by the plain task id, not by the startId used above. The draft is stored before the
  // address changes, so that it is in place when the conversation opens.
  const draftMessage = consumePendingTaskDraft(task.id);
  if (draftMessage) setConversationState(conversationId, { draftMessage });
  const path = `/conversations/${encodePathSegment(conversationId)}`;
  open(withBackendSelectionParams(path, environment));
}

function useStartTaskActivity(taskId: string | null, task: AppConversationStartTask | null) {
  const { backend, orgId } = useActiveBackend();
  // As an effect event this reads the latest backend and organisation without being run by a
  // change of them. Only a new task id or task object records again.
  const record = useEffectEvent(() => {
    if (!taskId) return;
    const { entries, begin, observe, transfer } = useSessionActivityStore.getState();
    const keyOf = (id: string) => sessionActivityKey(backend.id, orgId, id);
    const key = keyOf(toTaskConversationId(taskId));
    // Runs as soon as the id is known, before the task itself has loaded, and again for each new
    // task object.
    begin(key, "initialize");
    if (!task) return;
    observe(key, task.status, task.sandbox_from_warm_pool ?? undefined);
    if (task.status !== "READY" || !task.app_conversation_id) return;
    const conversationKey = keyOf(task.app_conversation_id);
    // Whoever comes back to the task's address later must not undo what happened since.
    if (!entries[conversationKey]) transfer(key, conversationKey);
  });
  // Layout effects run before ordinary ones, so the activity has moved to the conversation's key
  // before the handoff below changes the address.
  useLayoutEffect(() => record(), [taskId, task]);
}

/** Follows the open conversation's start task, and moves on to the conversation once there is one. */
export function useStartTaskHandoff() {
  const startTask = useConversationStartTask();
  const { taskId, task = null } = startTask;
  const queryClient = useQueryClient();
  const { navigate } = useNavigation();
  useStartTaskActivity(taskId, task);

  const handedOffTaskId = useRef<string | null>(null);
  // Whoever has left before the end is taken to the conversation when they come back.
  useLayoutEffect(
    () => () => {
      handedOffTaskId.current = null;
    },
    [taskId],
  );

  const handOff = useEffectEvent((readyTask: AppConversationStartTask, conversationId: string) =>
    handOffStartTask({
      task: readyTask,
      conversationId,
      queryClient,
      // Replacing keeps the task's address out of the history, else the back button would lead
      // there and straight into another handoff.
      open: (path) => navigate(path, { replace: true }),
    }),
  );
  useEffect(() => {
    // READY alone isn't enough: without a conversation id the effect waits for the next task
    // object.
    if (task?.status !== "READY" || !task.app_conversation_id) return;
    if (handedOffTaskId.current === task.id) return;
    // Marked before the handoff, so that a later object for the same task stops at the check above
    // and doesn't navigate again.
    handedOffTaskId.current = task.id;
    handOff(task, task.app_conversation_id);
  }, [task]);
  return startTask;
}
