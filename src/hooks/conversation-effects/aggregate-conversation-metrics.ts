import type { ConversationStats } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";
import { combineUsageMetrics } from "#/utils/conversations/usage-metrics.ts";

const hasMetrics = (value: unknown): value is ConversationStats =>
  isRecord(value) && isRecord(value.usage_to_metrics);

/** What the metrics store keeps of a "stats" update; null when the update names no model. */
export function aggregateConversationMetrics(value: unknown) {
  if (!hasMetrics(value)) return null;
  const metrics = combineUsageMetrics(value);
  return {
    cost: metrics.accumulated_cost,
    max_budget_per_task: metrics.max_budget_per_task,
    usage: metrics.accumulated_token_usage,
    usage_breakdown: metrics.usage_breakdown ?? null,
  };
}
