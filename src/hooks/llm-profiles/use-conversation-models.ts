/*
 * Two queries share one scope of backend, connection revision, conversation and runtime address:
 * one lists the profiles on the conversation's server, the other reads its model router. Without a
 * conversation id, skipToken keeps both idle. The caller gets both query results whole, errors and
 * loading states included.
 */
import { skipToken, useQuery } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { connect } from "#/api/connect.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import type { ConversationRuntime } from "#/api/conversation-service/conversation-runtime.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { CONVERSATION_CONFIGURATION_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { AgentState } from "#/types/agent-state.ts";

const READ_AGAIN_MS = 30_000;

/**
 * The LLM profiles of a conversation's own server, and which of them it switches between. Nothing tells
 * when another window has switched, so that is read again in time, and whenever a run begins or ends.
 */
export function useConversationModels(
  conversationId: string | null,
  runtime: ConversationRuntime | undefined,
) {
  const active = useActiveBackend();
  // Part of both query keys, so a new connection revision or runtime address gets cache entries of
  // its own.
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
    // Some servers have none.
    refetchInterval: ({ state }) => state.data !== undefined && READ_AGAIN_MS,
    // "always" reads again even when the data still counts as fresh, which true would not do.
    refetchOnWindowFocus: ({ state }) => state.data !== undefined && "always",
  });

  const isRunning = useAgentState().curAgentState === AgentState.RUNNING;
  // An effect event sees the latest router result without making it a dependency, so a new answer
  // can't set off another read.
  const readAgain = useEffectEvent(() => {
    // Does nothing before the first answer. With cancelRefetch off, it joins a read that is
    // already under way.
    if (router.data) void router.refetch({ cancelRefetch: false });
  });
  useEffect(() => readAgain(), [isRunning]);
  return { profiles, router };
}
