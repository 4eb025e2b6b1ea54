import type { LanguageModelV3Usage } from "@ai-sdk/provider";
import { findKnownModel } from "./known-models.ts";
import type { ModelAccess } from "./model-access.ts";
import type { ModelUsage } from "./model-answer.ts";

type Tokens = Omit<ModelUsage, "cost">;

export function readUsage(
  access: ModelAccess,
  { inputTokens, outputTokens, raw }: LanguageModelV3Usage,
): ModelUsage {
  const tokens: Tokens = {
    promptTokens: inputTokens.total ?? 0,
    completionTokens: outputTokens.total ?? 0,
    cachedTokens: inputTokens.cacheRead ?? 0,
    cacheWrittenTokens: inputTokens.cacheWrite ?? 0,
  };
  // Few endpoints tell it, but they know best.
  const told = raw?.cost;
  return { ...tokens, cost: typeof told === "number" ? told : costOf(access, tokens) };
}

/** By the prices of the profile, or those that are known. */
function costOf(access: ModelAccess, tokens: Tokens): number | null {
  const known = findKnownModel(access.model, tokens.promptTokens)?.prices;
  const input = access.inputPrice ?? perToken(known?.input);
  const output = access.outputPrice ?? perToken(known?.output);
  if (input === null || output === null) return null;
  // A cache is cheaper by the same part whatever the prices are.
  const share = (price?: number) => (known?.input && price !== undefined ? price / known.input : 1);
  const { promptTokens, cachedTokens, cacheWrittenTokens, completionTokens } = tokens;
  const fresh = promptTokens - cachedTokens - cacheWrittenTokens;
  const read = cachedTokens * share(known?.cacheRead);
  const written = cacheWrittenTokens * share(known?.cacheWrite);
  return (fresh + read + written) * input + completionTokens * output;
}

const perToken = (perMillion?: number) =>
  perMillion === undefined ? null : perMillion / 1_000_000;
