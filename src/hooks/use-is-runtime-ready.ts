import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";
import { useAgentState } from "./use-agent-state.ts";

/**
 * Whether the open conversation's workspace can be asked about now. What the agent has done is there
 * also when it was stopped or has failed.
 */
export function useIsRuntimeReady(): boolean {
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const { data: record } = useConversationRecord();
  const { executionStatus } = useAgentState();
  if (!hasSandbox) return executionStatus !== null;
  const { sandbox_status: sandbox } = record ?? {};
  // Of one that is gone, the cloud may have kept something, or says why not.
  if (isSandboxUnavailable(sandbox)) return true;
  // One that sleeps must not be woken for this.
  return executionStatus !== null && sandbox !== "PAUSED" && sandbox !== "STARTING";
}
