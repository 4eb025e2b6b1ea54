/*
 * Brings together the mode kept in the conversation store and the conditions for changing it. The
 * hook only reports isEnabled and does not wrap the two functions it returns, so a caller has to
 * respect the flag itself.
 */
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useConnectionState } from "#/hooks/use-connection-state.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { usePlanMode } from "#/hooks/use-plan-mode.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { AgentState } from "#/types/agent-state.ts";

/** Whether the open conversation's agent plans or writes code, and whether that can change now. */
export function useAgentMode() {
  const { conversationId } = useOptionalConversationId();
  const mode = useConversationStore((store) => store.conversationMode);
  // Taken from getState, so this line adds no subscription.
  const { setConversationMode } = useConversationStore.getState();
  const { curAgentState } = useAgentState();
  const connectionState = useConnectionState();
  const { handlePlanClick, isCreatingConversation } = usePlanMode();
  // An open stream is not enough: with a RUNNING agent this is still false.
  const isEnabled =
    Boolean(conversationId) &&
    curAgentState !== AgentState.RUNNING &&
    !isCreatingConversation &&
    connectionState === "OPEN";
  return { mode, isEnabled, setConversationMode, handlePlanClick };
}
