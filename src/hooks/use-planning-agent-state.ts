/*
 * Reads the planner's id from the conversation store and derives from its agent state whether it
 * is at work.
 */
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { useAgentState } from "./use-agent-state.ts";

/** Of the agent that plans beside the open conversation's own. */
export function usePlanningAgentState() {
  const localPlanningConversationId = useConversationStore(
    (store) => store.localPlanningConversationId,
  );
  const { curAgentState } = useAgentState(localPlanningConversationId);
  // Loading counts as running, but without a planner's id nothing does, whatever state
  // `useAgentState` returns.
  return {
    localPlanningConversationId,
    curPlanningAgentState: curAgentState,
    isPlanningAgentRunning:
      localPlanningConversationId !== null &&
      (curAgentState === AgentState.RUNNING || curAgentState === AgentState.LOADING),
  };
}
