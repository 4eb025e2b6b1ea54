/*
 * Prefers the usage in the metrics store and falls back to the accumulated usage of the
 * conversation's metrics; null when neither gives any.
 */
import { useConversationMetrics } from "#/hooks/use-conversation-metrics.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useMetricsStore } from "#/stores/metrics-store.ts";
import { type ContextUsage, toContextUsage } from "#/utils/conversations/context-usage.ts";

/** How full the context of the open conversation's agent is. */
export function useContextWindowUsage(): ContextUsage | null {
  const { data: record } = useConversationRecord();
  // The store holds the figures of one conversation, so those of another one count as none.
  const liveUsage = useMetricsStore((store) =>
    store.sourceConversationId === record?.id ? store.usage : null,
  );
  const live = toContextUsage(liveUsage);
  // The flag is true only while there is no live usage to show.
  const { data: metrics } = useConversationMetrics(record, !live);
  return live ?? toContextUsage(metrics?.accumulated_token_usage);
}
