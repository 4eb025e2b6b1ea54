/*
 * Checks that a cost told by the endpoint wins over one worked out from the profile's prices, and
 * that impossible amounts don't lower it.
 */
import { expect, test } from "vitest";
import { readUsage } from "./read-usage.ts";

const access = {
  model: "some-model",
  baseUrl: null,
  apiKey: null,
  temperature: null,
  topP: null,
  stream: true,
  inputPrice: 0.01,
  outputPrice: 0.02,
};

// By prices, 10 tokens in and 1 out cost 10 × 0.01 + 0.02 = 0.12.
test.each([
  ["what it tells", { cost: 0.5 }, 10, 0, 0.5],
  ["by prices", {}, 10, 0, 0.12],
  ["by prices for less than nothing", { cost: -5 }, 10, 0, 0.12],
  ["no less for fewer tokens than none", {}, -10, 0, 0.02],
  ["no less for a cache that is larger than the prompt", {}, 10, 20, 0.22],
])("an answer costs %s", (_, raw, total, cacheRead, cost) => {
  const inputTokens = { total, cacheRead, cacheWrite: undefined, noCache: undefined };
  const outputTokens = { total: 1, text: undefined, reasoning: undefined };
  expect(readUsage(access, { inputTokens, outputTokens, raw }).cost).toBeCloseTo(cost);
});
