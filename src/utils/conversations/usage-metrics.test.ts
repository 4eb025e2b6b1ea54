/*
 * Checks the totals and the breakdown by model against one set of figures, then how a cost is
 * written.
 */
import type { TokenUsage, UsageMetrics } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { formatConversationCost } from "./conversation-cost.ts";
import { combineUsageMetrics, NO_TOKEN_USAGE } from "./usage-metrics.ts";

/**
 * Without usage the token field stays undefined, as for a model that reports none; a partial one
 * is filled up with zeros.
 */
function use(model_name: string, accumulated_cost: number, usage?: Partial<TokenUsage>) {
  const accumulated_token_usage = usage && { ...NO_TOKEN_USAGE, ...usage };
  return { model_name, accumulated_cost, max_budget_per_task: null, accumulated_token_usage };
}

test("adds up what a conversation uses models for, and tells them apart", () => {
  const usage_to_metrics: Record<string, UsageMetrics> = {
    agent: use("large", 1, { prompt_tokens: 10, completion_tokens: 5, context_window: 128 }),
    condenser: {
      ...use("large", 2, { prompt_tokens: 3, context_window: 200 }),
      max_budget_per_task: 9,
    },
    critic: use("", 4),
    cached: use("free", 0, { cache_read_tokens: 7 }),
  };
  const counts = { completion_tokens: 5, cache_read_tokens: 0, cache_write_tokens: 0 };
  // Both "large" entries merge into a cost of 1 + 2 = 3 and 10 + 3 = 13 prompt tokens, while the
  // context window is the greater of 128 and 200. The entry without a model name goes by its key,
  // "critic". "free" has neither a cost nor prompt or completion tokens, so it is left out of the
  // breakdown, yet its 7 cached tokens count in the total.
  expect(combineUsageMetrics({ usage_to_metrics })).toEqual({
    accumulated_cost: 7,
    max_budget_per_task: 9,
    accumulated_token_usage: {
      ...counts,
      prompt_tokens: 13,
      cache_read_tokens: 7,
      context_window: 200,
      per_turn_token: 0,
    },
    usage_breakdown: [
      {
        modelName: "critic",
        accumulatedCost: 4,
        usage: { ...counts, prompt_tokens: 0, completion_tokens: 0 },
      },
      { modelName: "large", accumulatedCost: 3, usage: { ...counts, prompt_tokens: 13 } },
    ],
  });
  expect(combineUsageMetrics(null)).toEqual({
    accumulated_cost: 0,
    max_budget_per_task: null,
    accumulated_token_usage: null,
  });
});

test("a cost is never rounded to nothing", () => {
  // Tokens used at a cost of 0 give a dash, not a price of zero.
  for (const [cost, tokens, text] of [
    [0, 0, "$0.0000"],
    [0, 1000, "—"],
    [0.00003, 1, "< $0.0001"],
    [0.00005, 1, "$0.0001"],
    [9, 1, "$9.0000"],
  ] as const) {
    expect(formatConversationCost(cost, tokens)).toBe(text);
  }
});
