import { AgentState } from "#/types/agent-state.ts";
import {
  isExecutionFailed,
  isLiveExecutionStatus,
  LOAD_PENDING_STATES,
} from "#/utils/conversations/execution-status.ts";
import { useAgentState } from "./use-agent-state.ts";

/** Whether the server of the open conversation can answer now. */
export function useIsRuntimeReady({ allowAgentError = false } = {}): boolean {
  const { curAgentState, executionStatus } = useAgentState();
  if (LOAD_PENDING_STATES.includes(curAgentState)) return false;
  if (allowAgentError && isExecutionFailed(executionStatus)) return true;
  return isLiveExecutionStatus(executionStatus) && curAgentState !== AgentState.ERROR;
}
