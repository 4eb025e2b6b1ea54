/*
 * Adds the cost and tokens of one call to the totals under its usage id, and returns new stats
 * while the given ones stay unchanged.
 */
import type { ConversationStats, TokenUsage, UsageMetrics } from "@velquin/agent-server-client";

/** The stats with one more call in them. What tells about the last call alone is replaced. */
export function addUsage(
  stats: ConversationStats,
  usageId: string,
  usage: UsageMetrics,
): ConversationStats {
  const known = stats.usage_to_metrics[usageId];
  const tokens = usage.accumulated_token_usage;
  // The order matters: the call's own fields come first and the sums then overwrite theirs. A
  // known cost of 2 and a call of 3 give 5.
  const total: UsageMetrics = {
    ...usage,
    accumulated_cost: (known?.accumulated_cost ?? 0) + usage.accumulated_cost,
    ...(tokens && { accumulated_token_usage: addTokens(known?.accumulated_token_usage, tokens) }),
  };
  return { usage_to_metrics: { ...stats.usage_to_metrics, [usageId]: total } };
}

function addTokens(known: TokenUsage | undefined, more: TokenUsage): TokenUsage {
  if (!known) return more;
  // Only the four counts are summed, 100 and 20 prompt tokens making 120; other fields come from
  // the newer call.
  return {
    ...more,
    prompt_tokens: known.prompt_tokens + more.prompt_tokens,
    completion_tokens: known.completion_tokens + more.completion_tokens,
    cache_read_tokens: known.cache_read_tokens + more.cache_read_tokens,
    cache_write_tokens: known.cache_write_tokens + more.cache_write_tokens,
  };
}
