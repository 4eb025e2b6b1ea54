/*
 * Checks how a path is placed below the global base path, which each case sets for itself.
 * Addresses with a host of their own stay as they are, and a base that is no text counts as none.
 */
import { afterEach, expect, it } from "vitest";
import { buildAgentTavrelPath } from "./base-path.ts";

afterEach(() => {
  globalThis.__AGENT_TAVREL_BASE_PATH__ = undefined;
});

it.each([
  [undefined, "site.webmanifest", "/site.webmanifest"],
  ["/", "/favicon.svg", "/favicon.svg"],
  [" tavrel// ", "/favicon.svg", "/tavrel/favicon.svg"],
  [7, "/favicon.svg", "/favicon.svg"],
  ["/tavrel", "https://example.com/a", "https://example.com/a"],
  ["/tavrel", "//example.com/a", "//example.com/a"],
])("below %j, %s is at %s", (basePath, path, address) => {
  globalThis.__AGENT_TAVREL_BASE_PATH__ = basePath;
  expect(buildAgentTavrelPath(path)).toBe(address);
});
