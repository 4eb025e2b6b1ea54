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
    promptTokens: amount(inputTokens.total) ?? 0,
    completionTokens: amount(outputTokens.total) ?? 0,
    cachedTokens: amount(inputTokens.cacheRead) ?? 0,
    cacheWrittenTokens: amount(inputTokens.cacheWrite) ?? 0,
  };
  // Few endpoints tell it, but they know best.
  return { ...tokens, cost: amount(raw?.cost) ?? costOf(access, tokens) };
}

/** What is less than nothing would be more to spend. */
const amount = (told: unknown): number | null =>
  typeof told === "number" && told >= 0 && told < Infinity ? told : null;

/** By the prices of the profile, or those that are known. */
function costOf(access: ModelAccess, tokens: Tokens): number | null {
  const known = findKnownModel(access.model, tokens.promptTokens)?.prices;
  const input = access.inputPrice ?? perToken(known?.input);
  const output = access.outputPrice ?? perToken(known?.output);
  if (input === null || output === null) return null;
  // A cache is cheaper by the same part whatever the prices are.
  const share = (price?: number) => (known?.input && price !== undefined ? price / known.input : 1);
  const { promptTokens, cachedTokens, cacheWrittenTokens, completionTokens } = tokens;
  const fresh = Math.max(0, promptTokens - cachedTokens - cacheWrittenTokens);
  const read = cachedTokens * share(known?.cacheRead);
  const written = cacheWrittenTokens * share(known?.cacheWrite);
  return (fresh + read + written) * input + completionTokens * output;
}

const perToken = (perMillion?: number) =>
  perMillion === undefined ? null : perMillion / 1_000_000;
