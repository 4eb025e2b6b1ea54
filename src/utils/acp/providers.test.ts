/*
 * Checks which agents each kind of backend offers, and in which order.
 */
import { expect, test } from "vitest";
import { getAcpProvidersForBackend } from "./providers.ts";

test("a cloud offers the agents that it can run, an agent server also those without a look of their own", () => {
  const getKeys = (kind: string) => getAcpProvidersForBackend(kind).map(({ key }) => key);
  expect(getKeys("cloud")).toEqual(["claude-code", "codex", "gemini-cli"]);
  // Antigravity and kimi-code have no look of their own, so they follow in registry order.
  expect(getKeys("local")).toEqual([
    ...getKeys("cloud"),
    "pi",
    "opencode",
    "antigravity",
    "kimi-code",
  ]);
});
