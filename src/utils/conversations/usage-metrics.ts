/*
 * Sums up cost and tokens from metrics that are kept by purpose, once as a total and once by
 * model. The total takes in every entry, whereas the breakdown merges entries of the same model
 * and drops those with nothing to show. Nothing passed in is changed: each step builds new
 * objects.
 */
import type { ConversationStats, TokenUsage } from "@velquin/agent-server-client";
import type { ConversationMetrics, ModelUsage } from "#/types/app-conversation.ts";

type Counts = ModelUsage["usage"];

export const NO_TOKEN_USAGE: TokenUsage = {
  prompt_tokens: 0,
  completion_tokens: 0,
  cache_read_tokens: 0,
  cache_write_tokens: 0,
  context_window: 0,
  per_turn_token: 0,
};

/**
 * Names its fields one by one, so a full TokenUsage may be passed and its context window stays out
 * of the result.
 */
function addCounts(a: Counts, b: Counts): Counts {
  return {
    prompt_tokens: a.prompt_tokens + b.prompt_tokens,
    completion_tokens: a.completion_tokens + b.completion_tokens,
    cache_read_tokens: a.cache_read_tokens + b.cache_read_tokens,
    cache_write_tokens: a.cache_write_tokens + b.cache_write_tokens,
  };
}

/** A context isn't shared, so the fullest one counts; everything else adds up. */
function addTokenUsage(a: TokenUsage, b: TokenUsage): TokenUsage {
  return {
    ...addCounts(a, b),
    context_window: Math.max(a.context_window, b.context_window),
    per_turn_token: Math.max(a.per_turn_token, b.per_turn_token),
  };
}

/** What each model has cost, the dearest first. An agent may use one model for several purposes. */
export function buildUsageBreakdown(
  usageToMetrics: ConversationStats["usage_to_metrics"],
): ModelUsage[] {
  const models = new Map<string, ModelUsage>();
  for (const [usageId, metrics] of Object.entries(usageToMetrics)) {
    // An empty model name, not just a missing one, falls back to the key of the entry.
    const modelName = metrics.model_name || usageId;
    // The first entry of a model starts from zero, later ones from the sum so far.
    const { accumulatedCost = 0, usage = NO_TOKEN_USAGE } = models.get(modelName) ?? {};
    models.set(modelName, {
      modelName,
      accumulatedCost: accumulatedCost + metrics.accumulated_cost,
      usage: addCounts(usage, metrics.accumulated_token_usage ?? NO_TOKEN_USAGE),
    });
  }
  // Cached tokens alone don't keep a model in the list. Models of equal cost stay in the order in
  // which they first appeared.
  return [...models.values()]
    .filter(
      ({ accumulatedCost, usage }) =>
        accumulatedCost > 0 || usage.prompt_tokens + usage.completion_tokens > 0,
    )
    .sort((a, b) => b.accumulatedCost - a.accumulatedCost);
}

/** The total over all that a conversation uses language models for. */
export function combineUsageMetrics(
  stats: Partial<ConversationStats> | null | undefined,
): ConversationMetrics {
  const usageToMetrics = stats?.usage_to_metrics;
  if (!usageToMetrics) {
    return { accumulated_cost: 0, max_budget_per_task: null, accumulated_token_usage: null };
  }
  const all = Object.values(usageToMetrics);
  // Entries without token usage are left out here, though their cost still counts.
  const usages = all.flatMap(({ accumulated_token_usage }) => accumulated_token_usage ?? []);
  // The budget is the first one set, not a sum, and a budget of 0 counts as set. Usage is null
  // when no entry reports any, which differs from a count of zero; the length check is also needed
  // because reduce without a start value throws on an empty array.
  return {
    accumulated_cost: all.reduce((sum, { accumulated_cost }) => sum + accumulated_cost, 0),
    max_budget_per_task:
      all.find(({ max_budget_per_task }) => max_budget_per_task != null)?.max_budget_per_task ??
      null,
    accumulated_token_usage: usages.length > 0 ? usages.reduce(addTokenUsage) : null,
    usage_breakdown: buildUsageBreakdown(usageToMetrics),
  };
}
