import type { TokenUsage } from "@velquin/agent-server-client";
import { create } from "zustand";
import type { ModelUsage } from "#/types/app-conversation.ts";

type Metrics = {
  cost: number | null;
  max_budget_per_task: number | null;
  usage: TokenUsage | null;
  usage_breakdown: ModelUsage[] | null;
};

type MetricsState = Metrics & {
  /** The planning conversation reports here, too. */
  sourceConversationId: string | null;
  setMetrics: (metrics: Metrics, conversationId: string) => void;
  resetMetrics: () => void;
};

const NO_METRICS = {
  cost: null,
  max_budget_per_task: null,
  usage: null,
  usage_breakdown: null,
  sourceConversationId: null,
};

/** What the open conversation has used so far, as it reports while it works. */
export const useMetricsStore = create<MetricsState>()((set) => ({
  ...NO_METRICS,
  setMetrics: ({ cost, max_budget_per_task, usage, usage_breakdown }, sourceConversationId) =>
    set({ cost, max_budget_per_task, usage, usage_breakdown, sourceConversationId }),
  resetMetrics: () => set(NO_METRICS),
}));
