/*
 * Checks how a path is placed below the base path, how it becomes a full address on a given host,
 * and when a page has to move to the base name. The first two read the base from a global, which
 * each case sets and afterEach clears; getBasePathRedirect takes its base name as an argument.
 */
import { afterEach, expect, it } from "vitest";
import { buildAbsoluteAppUrl, buildAgentTavrelPath, getBasePathRedirect } from "./base-path.ts";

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

// A path already below the base is not prefixed twice, and "/tavrels/1" shows that the match must
// end at a slash.
it.each([
  ["/shared/1", "https://cloud.example//", "https://cloud.example/tavrel/shared/1"],
  ["/tavrel/shared/1", "https://cloud.example", "https://cloud.example/tavrel/shared/1"],
  ["/tavrels/1", "https://cloud.example", "https://cloud.example/tavrel/tavrels/1"],
])("%s on %s is %s to others", (path, host, address) => {
  globalThis.__AGENT_TAVREL_BASE_PATH__ = "/tavrel";
  expect(buildAbsoluteAppUrl(path, host)).toBe(address);
});

// Only the base name without its closing slash moves, and it keeps query and hash.
it.each([
  ["/tavrel", "/tavrel/", "/tavrel/?x=1#y"],
  ["/tavrel/", "/tavrel/", null],
  ["/tavrel/conversations", "/tavrel/", null],
  ["/other", "/tavrel/", null],
  ["/", "/", null],
])("%s below the base name %s moves to %s", (pathname, baseName, address) => {
  expect(getBasePathRedirect({ pathname, search: "?x=1", hash: "#y" }, baseName)).toBe(address);
});
