/*
 * Gives a conversation's execution status and the agent state derived from it. A status in the
 * store wins over the one in the fetched record, and without either the status is null.
 */
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import type { AgentState } from "#/types/agent-state.ts";
import { toAgentState } from "#/utils/conversations/to-agent-state.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { useOptionalConversationId } from "./use-conversation-id.ts";

/** How far the agent has got, of the open conversation unless another one is named. */
export function useAgentState(conversationId?: string | null): {
  curAgentState: AgentState;
  executionStatus: string | null;
} {
  const { conversationId: routeId } = useOptionalConversationId();
  const target = conversationId ?? routeId;
  const liveStatus = useExecutionStatusStore(({ executionStatusByConversation }) =>
    getOwn(executionStatusByConversation, target),
  );
  const { data: record } = useConversationRecord();
  // The record is used for the conversation of the route alone: with "b" named while "a" is open,
  // only the store can answer.
  const recordStatus = target === routeId ? record?.execution_status : null;
  const executionStatus = liveStatus ?? recordStatus ?? null;
  return { curAgentState: toAgentState(executionStatus), executionStatus };
}
