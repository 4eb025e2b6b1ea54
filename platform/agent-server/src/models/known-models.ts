export type KnownModel = {
  /** In tokens. */
  contextWindow: number;
  maxOutputTokens: number;
  /** In dollars for a million tokens; null when nothing is paid for each token. */
  prices: { input: number; output: number; cacheRead: number; cacheWrite: number } | null;
};

const KNOWN: Record<string, KnownModel> = {};

/** What its provider says of a model, by the name that a profile has for it. */
export function findKnownModel(model: string): KnownModel | null {
  return KNOWN[model] ?? null;
}
