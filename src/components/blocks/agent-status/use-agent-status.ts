/*
 * Reduces several sources of state to one kind and one label for the open conversation. A
 * conversation that is still being launched is answered from the launch store alone. Otherwise the
 * label is worked out first, because getAgentStatusKind needs it to tell "idle" from "waiting",
 * and isStarting is combined with the caller's isPausing into isBusy. The pure function holds the
 * precedence, so it can be tested without rendering the hook.
 */
import { useConversationStartTask } from "#/hooks/conversations/use-conversation-start-task.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useSubConversationStartTask } from "#/hooks/conversations/use-sub-conversation-start-task.ts";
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
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";
import { getStatusMessageKey } from "#/utils/conversations/agent-status-labels.ts";
import { isTransitionalStatus } from "#/utils/conversations/execution-status.ts";
import { getOwn } from "#/utils/data/get-own.ts";

export type AgentStatusKind = "busy" | "running" | "stopped" | "error" | "idle" | "waiting";

/**
 * Both count as "idle" only when no earlier rule in getAgentStatusKind has applied.
 */
const IDLE_LABELS: ReadonlySet<I18nKey> = new Set([
  I18nKey.CHAT_INTERFACE$AGENT_FINISHED_MESSAGE,
  I18nKey.AGENT_STATUS$WAITING_FOR_TASK,
]);

/** The first that applies: whoever stops an agent sees that it is being done, also while it still runs. */
export function getAgentStatusKind(status: {
  isBusy: boolean;
  agentState: AgentState;
  connectionState: WebsocketConnectionState;
  taskStatus?: string;
  labelKey: I18nKey;
}): AgentStatusKind {
  const { agentState } = status;
  if (status.isBusy) return "busy";
  // Tested before RUNNING, so an agent last reported as running shows "error" once its connection
  // is CLOSED.
  const hasFailed =
    agentState === AgentState.ERROR ||
    agentState === AgentState.RATE_LIMITED ||
    status.connectionState === "CLOSED" ||
    status.taskStatus === "ERROR";
  if (hasFailed) return "error";
  if (agentState === AgentState.RUNNING) return "running";
  if (agentState === AgentState.STOPPED || agentState === AgentState.PAUSED) return "stopped";
  // The agent state no longer decides here: FINISHED with the finished message is "idle", while
  // AWAITING_USER_CONFIRMATION with a label outside the set is "waiting".
  return IDLE_LABELS.has(status.labelKey) ? "idle" : "waiting";
}

/** What the open conversation's agent does, put together from its record, stream and start tasks. */
export function useAgentStatus(isPausing: boolean) {
  const { conversationId } = useOptionalConversationId();
  const launchError = useConversationLaunchStore(
    ({ launches }) => getOwn(launches, conversationId)?.error,
  );
  const { curAgentState, executionStatus } = useAgentState();
  const connectionState = useConnectionState();
  const hasConnectedOnce = useHasConnectedOnce();
  const { taskStatus } = useConversationStartTask();
  const { data: record } = useConversationRecord();
  const subConversationTaskId = useConversationStore((store) => store.subConversationTaskId);
  const planner = useSubConversationStartTask(subConversationTaskId, record?.id);

  // This return must stay below the hooks, since React needs the same hooks to run in the same
  // order on every render, also when the id changes from a launch to a real conversation.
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
    // The agent itself has nothing to do while its planner is prepared.
    taskStatus ?? planner.taskStatus,
    planner.taskStatus,
    hasConnectedOnce,
  );
  // A failed start task rules out starting, even while the agent state is still INIT. Without that
  // first condition isBusy would win in getAgentStatusKind, and the failure would show as "busy".
  const isStarting =
    taskStatus !== "ERROR" &&
    (curAgentState === AgentState.INIT ||
      curAgentState === AgentState.LOADING ||
      connectionState === "CONNECTING" ||
      isTransitionalStatus(taskStatus) ||
      isTransitionalStatus(planner.taskStatus));
  // The planner's task status is not passed on; it acts only through isStarting and the label.
  const kind = getAgentStatusKind({
    isBusy: isStarting || isPausing,
    agentState: curAgentState,
    connectionState,
    taskStatus,
    labelKey,
  });
  return { curAgentState, isStarting, kind, labelKey };
}
