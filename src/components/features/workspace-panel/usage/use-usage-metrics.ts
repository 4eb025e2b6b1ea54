/*
 * Merges two sources of usage figures into one shape: the live metrics store and the query for the
 * conversation's metrics. Live figures win as a set, while the budget, loading state and error
 * come from the query either way.
 */
import type { TokenUsage } from "@velquin/agent-server-client";
import { useConversationMetrics } from "#/hooks/use-conversation-metrics.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";
import type { ModelUsage } from "#/types/app-conversation.ts";
import { NO_TOKEN_USAGE } from "#/utils/conversations/usage-metrics.ts";

type UsageMetrics = {
  /** In dollars, like the budget. */
  cost: number | null;
  maxBudget: number | null;
  usage: TokenUsage | null;
  breakdown: ModelUsage[];
  isLoading: boolean;
  error: unknown;
};

/** What the open conversation has used. Its own reports are ahead of what its server answers. */
export function useUsageMetrics(): UsageMetrics {
  const { data: record } = useConversationRecord();
  // The store holds figures for one conversation at a time. Comparing ids keeps those of another
  // conversation from showing up here.
  const live = useMetricsStore((store) =>
    store.sourceConversationId === record?.id ? store : null,
  );
  const { data: metrics, maxBudget, isLoading, error } = useConversationMetrics(record);
  // One live figure is enough to use the store, and the other then stays null; it is not filled in
  // from the query.
  if (live && (live.cost !== null || live.usage !== null)) {
    const { cost, usage, usage_breakdown } = live;
    return { cost, maxBudget, usage, breakdown: usage_breakdown ?? [], isLoading, error };
  }
  // Fields missing from the answer take their values from NO_TOKEN_USAGE, but a missing usage as a
  // whole becomes null, so that it counts as unknown.
  const usage = metrics?.accumulated_token_usage;
  return {
    cost: metrics?.accumulated_cost ?? null,
    maxBudget,
    usage: usage ? { ...NO_TOKEN_USAGE, ...usage } : null,
    breakdown: metrics?.usage_breakdown ?? [],
    isLoading,
    error,
  };
}
