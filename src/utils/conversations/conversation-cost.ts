import { formatDollars } from "#/i18n/format-dollars.ts";

/** Tokens without a price: the model is free, or nobody knows what it costs. */
export function isZeroCostWithTokens(cost: number, tokens: number): boolean {
  return cost === 0 && tokens > 0;
}

export function formatConversationCost(cost: number, tokens: number): string {
  if (isZeroCostWithTokens(cost, tokens)) return "—";
  // Four decimals would make nothing of it.
  if (cost > 0 && cost < 0.00005) return `< ${formatDollars(0.0001, 4)}`;
  return formatDollars(cost, 4);
}
