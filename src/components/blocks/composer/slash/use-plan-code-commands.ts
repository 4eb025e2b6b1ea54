/*
 * Turns "/plan" and "/code" into a change of mode and passes the task behind them to next without
 * the command. Other texts, and those without a conversation, go on unchanged. If the agent is
 * busy or the needed connection isn't open, the text returns to the input and nothing is switched.
 */
import { useConnectionState, useMainConnectionState } from "#/hooks/use-connection-state.ts";
import { usePlanMode } from "#/hooks/use-plan-mode.ts";
import { usePlanningAgentState } from "#/hooks/use-planning-agent-state.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";
import { setConversationState } from "#/utils/conversations/conversation-local-storage.ts";
import { readSlashCommand, type SendText } from "./slash-command.ts";

/** "/plan …" and "/code …" switch the mode, and send what follows in the new one. */
export function usePlanCodeCommands(
  conversationId: string | null,
  agentState: AgentState,
  next: SendText,
): SendText {
  const { handlePlanClick, hasPlanner, isCreatingConversation } = usePlanMode();
  const { isPlanningAgentRunning } = usePlanningAgentState();
  const isConnected = useConnectionState() === "OPEN";
  const isMainConnected = useMainConnectionState() === "OPEN";
  const { setConversationMode, restoreMessageToInput } = useConversationStore.getState();

  return (text) => {
    const planTask = readSlashCommand(text, "/plan");
    const codeTask = readSlashCommand(text, "/code");
    if (!conversationId || (planTask === null && codeTask === null)) return next(text);
    const isBusy = agentState === AgentState.RUNNING || isCreatingConversation;
    // "/code" asks only for the main connection. "/plan" asks for the state from
    // useConnectionState and for a planning agent that isn't running.
    const canSwitch = planTask === null ? isMainConnected : isConnected && !isPlanningAgentRunning;
    if (isBusy || !canSwitch) {
      restoreMessageToInput(text, conversationId);
      return false;
    }
    // A bare "/plan", or a task while hasPlanner is false, is left to handlePlanClick. Below this
    // block, planTask is either null or a task that isn't empty.
    if (planTask !== null && !(planTask && hasPlanner)) {
      handlePlanClick(undefined, planTask || undefined);
      return false;
    }
    setConversationMode(planTask === null ? "code" : "plan");
    const task = planTask ?? codeTask;
    // Only a bare "/code" ends here: the mode has changed, and there is no message to send.
    if (!task) return false;
    // The draft goes when its message arrives, which it does without the command.
    setConversationState(conversationId, { draftMessage: task });
    return next(task);
  };
}
