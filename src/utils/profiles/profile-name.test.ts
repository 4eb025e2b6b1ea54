/*
 * Checks that names derived from models are valid ones, and where the rule for names draws its
 * limits.
 */
import { expect, test } from "vitest";
import { deriveProfileNameFromModel, isValidProfileName } from "./profile-name.ts";

test.each([
  ["openai/gpt-4", "gpt-4"],
  ["ollama/llama3:8b", "llama3-8b"],
  ["openai/", "openai"],
  ["", "default-profile"],
  ["模型", "default-profile"],
  ["x/.hidden", "profile-.hidden"],
  [`x/${"a".repeat(63)}-${"b".repeat(6)}`, "a".repeat(63)],
])("a profile that runs %j is named %j", (model, name) => {
  // The last row has 70 characters. The cut at 64 leaves a dash at the end, which goes too, so 63
  // remain.
  expect(deriveProfileNameFromModel(model)).toBe(name);
  expect(isValidProfileName(name, { isRequired: true })).toBe(true);
});

test.each([
  ["", true],
  ["-a", false],
  ["a b", false],
  ["a".repeat(65), false],
])("the name %j is valid: %s", (name, isValid) => {
  expect(isValidProfileName(name)).toBe(isValid);
});
