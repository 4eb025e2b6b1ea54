/*
 * Answers yes-or-no questions about the status of an execution, a sandbox or a start task, and
 * picks the colour of the dot that sums them up. The predicates take null and undefined, for which
 * they answer false. The colour is not worked out from these predicates: the caller passes flags
 * it has settled already, together with the agent's state.
 */
import { ExecutionStatus, type SecurityRisk } from "@velquin/agent-server-client";
import { AgentState } from "#/types/agent-state.ts";

export { ExecutionStatus };

type MaybeStatus<Status extends string> = Status | null | undefined;

/** The agent is up and can be stopped. */
export const LIVE_EXECUTION_STATUSES: ReadonlySet<string> = new Set([
  ExecutionStatus.IDLE,
  ExecutionStatus.RUNNING,
  ExecutionStatus.WAITING_FOR_CONFIRMATION,
  ExecutionStatus.FINISHED,
]);

export const LOAD_PENDING_STATES: readonly AgentState[] = [AgentState.INIT, AgentState.LOADING];

export const LOAD_PENDING_OR_FAILED_STATES: readonly AgentState[] = [
  ...LOAD_PENDING_STATES,
  AgentState.ERROR,
];

/**
 * The satisfies clause ties this object to SecurityRisk: a risk left out, or a value that differs
 * from its key, fails to compile.
 */
export const ActionSecurityRisk = {
  UNKNOWN: "UNKNOWN",
  LOW: "LOW",
  MEDIUM: "MEDIUM",
  HIGH: "HIGH",
} as const satisfies { [Risk in SecurityRisk]: Risk };
export type ActionSecurityRisk = SecurityRisk;

export function isLiveExecutionStatus(status: MaybeStatus<string>): boolean {
  return status != null && LIVE_EXECUTION_STATUSES.has(status);
}

/**
 * A running sandbox is enough by itself: PAUSED with "RUNNING" is live, PAUSED alone is not.
 */
export function isConversationLive(
  executionStatus: MaybeStatus<string>,
  sandboxStatus?: string | null,
): boolean {
  return isLiveExecutionStatus(executionStatus) || sandboxStatus === "RUNNING";
}

export function isExecutionPaused(status: MaybeStatus<string>): boolean {
  return status === ExecutionStatus.PAUSED;
}

export function isExecutionFailed(status: MaybeStatus<string>): boolean {
  return status === ExecutionStatus.ERROR || status === ExecutionStatus.STUCK;
}

/** Whether a start task, or the start of its sandbox, is still on its way. */
export function isTransitionalStatus(status: MaybeStatus<string>): boolean {
  // An unfamiliar status counts as on its way; Boolean keeps null and "" from passing both
  // comparisons.
  return Boolean(status) && status !== "ERROR" && status !== "READY";
}

export const STATUS_SUCCESS_COLOR = "var(--vq-status-success)";
export const STATUS_ERROR_COLOR = "var(--vq-status-error)";
const STATUS_WAITING_COLOR = "#FFD600";
const STATUS_STOPPED_COLOR = "#ffffff";

export function getStatusIndicatorColor(conversation: {
  isPausing: boolean;
  isTask: boolean;
  taskStatus?: string | null;
  isStartingStatus: boolean;
  isStopStatus: boolean;
  curAgentState: AgentState;
}): string {
  // The first match wins, so the order of these checks is the order of precedence.
  if (conversation.isPausing) return STATUS_WAITING_COLOR;
  // A task without a status yet falls through to the flags below.
  if (conversation.isTask && conversation.taskStatus) {
    return conversation.taskStatus === "ERROR" ? STATUS_ERROR_COLOR : STATUS_WAITING_COLOR;
  }
  if (conversation.isStartingStatus) return STATUS_WAITING_COLOR;
  if (conversation.isStopStatus) return STATUS_STOPPED_COLOR;
  return conversation.curAgentState === AgentState.ERROR
    ? STATUS_ERROR_COLOR
    : STATUS_SUCCESS_COLOR;
}
