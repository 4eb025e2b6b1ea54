/*
 * Reduces several sources about the open conversation to one kind, one label key and an isStarting
 * flag. A conversation that is still being launched is answered from the launch store alone.
 * Otherwise the label comes from the connection, the execution status and the start tasks, and the
 * kind is found by testing conditions in a fixed order, in which starting outranks failure and
 * failure outranks the agent's own state.
 */
import { useConversationStartTask } from "#/hooks/query/use-conversation-start-task.ts";
import { useConversationRecord } from "#/hooks/query/use-conversation-record.ts";
import { useSubConversationStartTask } from "#/hooks/query/use-sub-conversation-start-task.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useConnectionState, useHasConnectedOnce } from "#/hooks/use-connection-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  LAUNCH_ID_PREFIX,
  useConversationLaunchStore,
} from "#/stores/conversation-launch-store.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { getStatusMessageKey } from "#/utils/agent-status-labels.ts";
import { isTransitionalStatus } from "#/utils/utils.ts";

export type AgentStatusKind = "busy" | "running" | "stopped" | "error" | "idle" | "waiting";

/**
 * These labels mean that the agent has nothing to do; another label reached at the end of findKind
 * counts as waiting.
 */
const IDLE_LABELS: ReadonlySet<I18nKey> = new Set([
  I18nKey.CHAT_INTERFACE$AGENT_FINISHED_MESSAGE,
  I18nKey.AGENT_STATUS$WAITING_FOR_TASK,
]);

/** What the open conversation's agent does, put together from its record, stream and start tasks. */
export function useAgentStatus(isPausing: boolean) {
  const { conversationId } = useOptionalConversationId();
  const launchError = useConversationLaunchStore(
    ({ launches }) => launches[conversationId ?? ""]?.error,
  );
  const { curAgentState, executionStatus } = useAgentState();
  const connectionState = useConnectionState();
  const hasConnectedOnce = useHasConnectedOnce();
  const { taskStatus } = useConversationStartTask();
  const { data: record } = useConversationRecord();
  const subConversationTaskId = useConversationStore((store) => store.subConversationTaskId);
  // The planner's start task is followed too, so the status stays busy while that sub-conversation
  // is being set up.
  const planner = useSubConversationStartTask(subConversationTaskId, record?.id);

  // This return has to stay below the hooks, which React needs in the same order on each render.
  // Pausing plays no part during a launch.
  if (conversationId?.startsWith(LAUNCH_ID_PREFIX)) {
    return {
      curAgentState,
      isStarting: !launchError,
      kind: launchError ? ("error" as const) : ("busy" as const),
      labelKey: launchError ? I18nKey.COMMON$ERROR : I18nKey.HOME$CREATING_CONVERSATION,
    };
  }

  const labelKey = getStatusMessageKey(
    connectionState,
    executionStatus,
    taskStatus,
    planner.taskStatus,
    hasConnectedOnce,
  );
  // A connection that is still connecting doesn't count once the start task has failed. With
  // CONNECTING and ERROR, and nothing else in transition, the kind becomes error instead of
  // staying busy for good.
  const isStarting =
    curAgentState === AgentState.INIT ||
    curAgentState === AgentState.LOADING ||
    (connectionState === "CONNECTING" && taskStatus !== "ERROR") ||
    isTransitionalStatus(taskStatus) ||
    isTransitionalStatus(planner.taskStatus);
  const hasFailed =
    curAgentState === AgentState.ERROR ||
    curAgentState === AgentState.RATE_LIMITED ||
    connectionState === "CLOSED" ||
    taskStatus === "ERROR";

  function findKind(): AgentStatusKind {
    // Comes first, so a closed connection shows as busy while the agent is pausing or a start task
    // is under way.
    if (isStarting || isPausing) return "busy";
    if (hasFailed) return "error";
    if (curAgentState === AgentState.RUNNING) return "running";
    if (curAgentState === AgentState.STOPPED || curAgentState === AgentState.PAUSED) {
      return "stopped";
    }
    // The decision rests on the label, so the kind and the text shown can't disagree about being
    // idle.
    return IDLE_LABELS.has(labelKey) ? "idle" : "waiting";
  }
  // Pausing is not part of isStarting: a busy kind with isStarting false means that the agent is
  // being paused.
  return { curAgentState, isStarting, kind: findKind(), labelKey };
}
