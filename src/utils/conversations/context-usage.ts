import type { TokenUsage } from "@velquin/agent-server-client";
import { formatNumber } from "#/i18n/format-number.ts";

/** How much of what a model can take in at once the last turn has filled. */
export type ContextUsage = { perTurnToken: number; contextWindow: number };

/** None while nobody knows how much the model can take in. */
export function toContextUsage(usage: TokenUsage | null | undefined): ContextUsage | null {
  if (!usage || !(usage.context_window > 0)) return null;
  return { perTurnToken: usage.per_turn_token || 0, contextWindow: usage.context_window };
}

export function contextWindowPercent(perTurnToken: number, contextWindow: number): number {
  return contextWindow > 0 ? Math.min(100, (perTurnToken / contextWindow) * 100) : 0;
}

export type ContextTone = "neutral" | "warning" | "danger";

export function contextTone(percent: number): ContextTone {
  if (percent > 90) return "danger";
  return percent > 70 ? "warning" : "neutral";
}

/** A short text for a number of tokens, such as "1.5k". */
export function formatTokenCount(count: number): string {
  if (count < 1000) return formatNumber(count);
  const thousands = Math.round(count / 100) / 10;
  if (thousands < 1000) return `${thousands}k`;
  const millions = count / 1_000_000;
  return `${millions.toFixed(millions >= 10 && Number.isInteger(millions) ? 0 : 1)}M`;
}
