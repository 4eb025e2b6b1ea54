/*
 * Checks how a model id is split at its first slash, how a label is put together from the parts,
 * and how providers are translated and sorted.
 */
import { expect, test } from "vitest";
import { extractModelAndProvider, formatProfileModelLabel } from "./model-id.ts";
import { compareProviderLabels, mapProvider, unmapProvider } from "./providers.ts";

test.each([
  ["openai/gpt-4o", "openai", "gpt-4o"],
  ["openrouter/anthropic/claude", "openrouter", "anthropic/claude"],
  ["rehearsal", "", "rehearsal"],
  ["/gpt-4o", "", "/gpt-4o"],
])("the provider of %s is what stands before the first separator", (id, provider, model) => {
  // With the slash in front there is no provider to cut off, so "/gpt-4o" stays whole.
  expect(extractModelAndProvider(id)).toMatchObject({ provider, model });
});

test.each([
  ["velquin/glm-5.2", "Velquin · glm-5.2 (Free)"],
  ["openai/gpt-4o", "OpenAI · gpt-4o"],
  ["local-model", "local-model"],
  ["", null],
])("a profile that runs %s is labelled", (id, label) => {
  expect(formatProfileModelLabel(id, new Set(["velquin/glm-5.2"]))).toBe(label);
});

test("providers are listed by their labels, the product's own first", () => {
  // "constructor" is a property that plain objects inherit: a bare lookup in the label map would
  // find a function instead of nothing.
  const ids = ["zeta", "bedrock", "anthropic", "velquin", "constructor"];
  // Case is ignored, which puts Anthropic before AWS Bedrock.
  expect(ids.toSorted(compareProviderLabels).map(mapProvider)).toEqual([
    "Velquin",
    "Anthropic",
    "AWS Bedrock",
    "constructor",
    "zeta",
  ]);
  expect(["AWS Bedrock", "Other"].map(unmapProvider)).toEqual(["bedrock", "Other"]);
});
