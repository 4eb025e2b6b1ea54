/*
 * Runs findKnownModel against the real price list, through the spellings that profiles use: with
 * and without a provider, dots or dashes, a date behind the name, another seller.
 */
import { expect, test } from "vitest";
import { findKnownModel } from "./known-models.ts";

test.each<[name: string, contextWindow: number | null | undefined, input: number | null]>([
  ["anthropic/claude-opus-4-8", 1_000_000, 5],
  ["openrouter/anthropic/claude-opus-4.8", 1_000_000, 5],
  ["anthropic/claude-haiku-4-5-20251001", 200_000, 1],
  ["openai/gpt-5.5-2026-04-23", 1_000_000, 5],
  ["gpt-5.6-sol", 1_050_000, 4],
  ["google/gemini-3.8-flash", 1_048_576, 1.5],
  ["deepseek/deepseek-v4-flash", 1_000_000, 0.3],
  // Sold by others, at prices of their own.
  ["fireworks_ai/accounts/fireworks/models/deepseek-v4-flash", 1_000_000, null],
  // Newer than the list.
  ["anthropic/claude-opus-5-6", 1_000_000, null],
  ["ollama/llama3.1:8b", null, 0],
  ["rehearsal/rehearsal", 128_000, 0],
  ["mine/my-model", undefined, null],
])("%s holds %s tokens, of which a million cost $%s", (name, contextWindow, input) => {
  const known = findKnownModel(name);
  // Undefined means that no model was found, null that the server decides.
  expect(known?.contextWindow).toBe(contextWindow);
  // An unknown model and unknown prices both end as null here.
  expect(known?.prices?.input ?? null).toBe(input);
});

test("all of a request costs more when its prompt is long", () => {
  // One token above the limit of 272,000: input and both cache prices double (4 to 8), output goes
  // from 20 to 30.
  expect(findKnownModel("openai/gpt-5.6-sol", 272_001)?.prices).toEqual({
    input: 8,
    output: 30,
    cacheRead: 0.8,
    cacheWrite: 10,
  });
});
