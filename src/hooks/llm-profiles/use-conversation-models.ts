import { skipToken, useQuery } from "@tanstack/react-query";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import type { ConversationRuntime } from "#/api/conversation-service/conversation-runtime.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_CONFIGURATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** The LLM profiles of a conversation's own server, and which of them it switches between. */
export function useConversationModels(
  conversationId: string | null,
  runtime: ConversationRuntime | undefined,
) {
  const active = useActiveBackend();
  const scope = [
    active.backend.id,
    active.backend.connectionRevision ?? 0,
    conversationId,
    runtime?.conversationUrl ?? null,
  ] as const;
  const service = connect(active, AgentServerConversationService);
  const profiles = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: CONVERSATION_CONFIGURATION_QUERY_KEYS.llmProfiles(...scope),
    queryFn: conversationId
      ? () => service.listConversationLlmProfiles(conversationId, runtime)
      : skipToken,
  });
  const router = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: CONVERSATION_CONFIGURATION_QUERY_KEYS.modelRouter(...scope),
    queryFn: conversationId ? () => service.getModelRouter(conversationId, runtime) : skipToken,
  });
  return { profiles, router };
}
