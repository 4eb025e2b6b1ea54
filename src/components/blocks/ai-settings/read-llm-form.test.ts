/*
 * Checks that readLlmForm trims its fields, joins provider and model with a slash, and leaves out
 * a property whose input is blank or incomplete.
 */
import { expect, test } from "vitest";
import { readLlmForm } from "./read-llm-form.ts";

test.each([
  ["AWS Bedrock", "claude/v2", " key ", { model: "bedrock/claude/v2", api_key: "key" }],
  // The stored key stays.
  ["OpenAI", "gpt-5", " ", { model: "openai/gpt-5" }],
  ["OpenAI", "", "key", { api_key: "key" }],
])("%s, %j and the key %j", (provider, model, apiKey, llm) => {
  const form = new FormData();
  form.set("llm-provider-input", provider);
  form.set("llm-model-input", model);
  form.set("llm-api-key-input", apiKey);
  expect(readLlmForm(form)).toEqual(llm);
});
