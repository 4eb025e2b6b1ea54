/*
 * Checks which credentials each agent can be given, in the order of the inputs, and which of them
 * clash. The expected names come from both the reserved credentials and the registry.
 */
import { expect, test } from "vitest";
import { getAcpCredentialConflicts, getAcpProviderSecrets } from "./credentials.ts";

test.each([
  ["claude-code", ["CLAUDE_CODE_OAUTH_TOKEN*", "ANTHROPIC_API_KEY*", "ANTHROPIC_BASE_URL"]],
  ["pi", ["PI_AUTH_JSON*", "ANTHROPIC_API_KEY*"]],
  ["antigravity", ["GEMINI_API_KEY*"]],
  ["kimi-code", ["KIMI_BASE_URL"]],
  ["custom", []],
  ["velquin", []],
])("%s can be given %j, of which the marked ones sign it in", (key, fields) => {
  // The star marks a secret field, so one list checks names, order and kind.
  const names = getAcpProviderSecrets(key).map(({ name, secret }) => (secret ? `${name}*` : name));
  expect(names).toEqual(fields);
});

test("a token conflicts with what the agent ignores beside it", () => {
  const getConflicts = (...filled: string[]) =>
    getAcpCredentialConflicts("claude-code", (name) => filled.includes(name));
  expect(getConflicts("CLAUDE_CODE_OAUTH_TOKEN", "ANTHROPIC_BASE_URL")).toEqual([
    ["CLAUDE_CODE_OAUTH_TOKEN", "ANTHROPIC_BASE_URL"],
  ]);
  // Without the token nothing dominates, so a key and a base URL may stand together.
  expect(getConflicts("ANTHROPIC_API_KEY", "ANTHROPIC_BASE_URL")).toEqual([]);
});
