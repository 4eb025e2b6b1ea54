/*
 * Combines the conversation's record with the capabilities found for its runtime. An LLM profile
 * needs more than other additions do: `canRoute`, an agent of another kind than "acp" and a
 * sandbox that isn't unavailable.
 */
import {
  useConversationConfigurationAdditions,
  useConversationModelRouterRoutes,
} from "#/hooks/conversations/use-conversation-capabilities.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { isSandboxUnavailable } from "#/utils/conversations/sandbox-status.ts";

/** Whether the open conversation takes further things while it runs, and LLM profiles in particular. */
export function useConversationAdditions(): { canAdd: boolean; canAddLlmProfile: boolean } {
  const { conversationId } = useOptionalConversationId();
  const { data: record } = useConversationRecord();
  // The record has to be that of the route's conversation. Otherwise both results are false, and
  // the two hooks below are told so by their first argument.
  const isOpen = record !== null && record?.id === conversationId;
  const runtime = {
    conversationUrl: record?.conversation_url,
    sessionApiKey: record?.session_api_key,
    sandboxStatus: record?.sandbox_status,
  };
  const takesAdditions = useConversationConfigurationAdditions(isOpen, runtime);
  const { canRoute } = useConversationModelRouterRoutes(isOpen, runtime);
  const canAdd = isOpen && takesAdditions;
  return {
    canAdd,
    canAddLlmProfile:
      canAdd &&
      canRoute &&
      record?.agent_kind !== "acp" &&
      !isSandboxUnavailable(record?.sandbox_status),
  };
}
