/*
 * Fetches a conversation's statistics from its runtime, combines them into one set of metrics and
 * repeats this every 30 seconds. On a backend with sandboxes it waits until the conversation has a
 * URL; elsewhere the id is enough.
 */
import { useQuery } from "@tanstack/react-query";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { getRuntimeConversation } from "#/api/conversation-service/running-conversation.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { AppConversation } from "#/types/app-conversation.ts";
import { combineUsageMetrics } from "#/utils/conversations/usage-metrics.ts";
import { CONVERSATION_QUERY_KEYS } from "./query-keys.ts";

const REFRESH_INTERVAL_MS = 30_000;

type Conversation = Pick<AppConversation, "id" | "conversation_url" | "session_api_key">;

/** What the conversation has used, by the server that runs it. */
export function useConversationMetrics(
  conversation: Conversation | null | undefined,
  enabled = true,
) {
  const hasSandbox = offers(useActiveBackend().backend, "sandboxes");
  const { id = null, conversation_url = null, session_api_key = null } = conversation ?? {};
  // The URL and session key are part of the key, so a runtime at a new address is asked afresh,
  // while invalidating the `metrics(id)` prefix still reaches the query.
  const { data, isLoading, error } = useQuery({
    queryKey: [...CONVERSATION_QUERY_KEYS.metrics(id), conversation_url, session_api_key],
    async queryFn() {
      if (!id) throw new Error("Conversation ID is required");
      const { stats, max_budget_per_run } = await getRuntimeConversation(
        id,
        conversation_url,
        session_api_key,
      );
      return { metrics: combineUsageMetrics(stats), maxBudget: max_budget_per_run ?? null };
    },
    enabled: enabled && Boolean(id) && (!hasSandbox || Boolean(conversation_url)),
    staleTime: REFRESH_INTERVAL_MS,
    refetchInterval: REFRESH_INTERVAL_MS,
    gcTime: 5 * 60_000,
    retry: false,
  });
  // A null `maxBudget` means either no limit or no answer yet; `data` tells the two apart.
  return { data: data?.metrics, maxBudget: data?.maxBudget ?? null, isLoading, error };
}
