/*
 * Gathers the models and effort levels that a conversation's external agent offers, from one of
 * two sources. On a backend with sandboxes the running sandbox is asked, repeatedly until it names
 * models; elsewhere the conversation record carries them and is read again while it has none.
 * Whatever models arrive are also remembered, so that they can be shown when no agent can be
 * asked.
 */
import { skipToken, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getAcpProvider } from "#/utils/acp/providers.ts";
import { buildAcpModelsScopeKey, rememberAcpModels } from "./remembered-acp-models.ts";

export const ACP_SESSION_RUNTIME_QUERY_KEY = "acp-session-runtime";

/** The agent names its models only some time after it has started. */
const UNTIL_MODELS_ARE_KNOWN_MS = 10_000;

/** The conversation as its sandbox tells of it, since the record of a cloud doesn't name the models. */
function useAcpRuntimeConversation(record: AppConversation | null) {
  const active = useActiveBackend();
  // With a null record every field is undefined, so canAsk is falsy and the query is skipped.
  const { id, conversation_url, session_api_key, sandbox_status } = record ?? {};
  const canAsk =
    offers(active.backend, "sandboxes") &&
    id &&
    conversation_url &&
    session_api_key &&
    sandbox_status === "RUNNING";
  // The address and session key are part of the query key, so a sandbox that comes back with new
  // ones is asked afresh despite the infinite stale time.
  return useQuery({
    queryKey: [ACP_SESSION_RUNTIME_QUERY_KEY, id, conversation_url, session_api_key],
    queryFn: canAsk
      ? () =>
          connect(active, AgentServerConversationService).getRuntimeConversation(
            id,
            conversation_url,
            session_api_key,
          )
      : skipToken,
    staleTime: Infinity,
    retry: false,
    // Gives 10 000 while there is no data or the list is empty, then false, which ends the polling
    // at the first answer with a model. It also repeats a failed question, as retries are off.
    refetchInterval: ({ state }) =>
      !state.data?.available_models.length && UNTIL_MODELS_ARE_KNOWN_MS,
    meta: { disableToast: true },
  });
}

/** The record is first read when the agent may still be starting. */
function useRecordReadAgain(conversationId: string | undefined, isIncomplete: boolean): void {
  const queryClient = useQueryClient();
  const { curAgentState } = useAgentState();
  useEffect(() => {
    if (!conversationId || !isIncomplete) return;
    const queryKey = CONVERSATION_QUERY_KEYS.detailsOf(conversationId);
    // Joins a fetch that is already running instead of restarting it. The agent state is a
    // dependency though the effect doesn't read it: each change of state prompts another reading
    // while the record is incomplete.
    void queryClient.invalidateQueries({ queryKey }, { cancelRefetch: false });
  }, [queryClient, conversationId, isIncomplete, curAgentState]);
}

/** What a running external agent offers. Takes no record but that of a conversation with one. */
export function useAcpConversationChoices(record: AppConversation | null) {
  const { backend } = useActiveBackend();
  const { data: runtime } = useAcpRuntimeConversation(record);
  const hasSandbox = offers(backend, "sandboxes");
  const offered = hasSandbox ? runtime?.available_models : record?.acp_available_models;
  // The memo keeps one empty array between renders; a new one each time would rerun the effect
  // that remembers the models.
  const models = useMemo(() => offered ?? [], [offered]);

  useRecordReadAgain(record?.id, !hasSandbox && models.length === 0);

  const provider = getAcpProvider(record?.acp_server)?.key;
  // No command is passed, so the scope rests on the secrets alone, and missing secret_refs give
  // "*".
  const scopeKey = buildAcpModelsScopeKey(record?.launched_agent_profile?.secret_refs);
  useEffect(() => {
    // While nothing is known the list is empty, which rememberAcpModels ignores, so loading erases
    // nothing.
    if (provider) rememberAcpModels(backend.id, provider, scopeKey, models);
  }, [backend.id, provider, scopeKey, models]);

  return {
    models,
    efforts: (hasSandbox ? runtime?.available_efforts : record?.acp_available_efforts) ?? [],
    currentEffort: (hasSandbox ? runtime?.current_effort : record?.acp_current_effort) ?? null,
  };
}
