/*
 * Checks which host names count as local, and that the login redirect keeps path, query and hash.
 */
import { expect, it } from "vitest";
import { buildMainAppLoginRedirect, isLocalBrowserHost } from "./main-app-sign-in.ts";

// The last row shows that the whole name has to match, not its beginning.
it.each([
  ["localhost", true],
  ["127.0.0.1", true],
  ["[::1]", true],
  ["localhost.example", false],
])("a page on %s is a developer's own: %s", (hostname, isLocal) => {
  expect(isLocalBrowserHost(hostname)).toBe(isLocal);
});

it("brings the user back to the very address", () => {
  const address = new URL("https://cloud.example/conversations/abc?x=1#y");
  // The slashes, "?", "=" and "#" are escaped, so the address stays one parameter and its hash
  // doesn't become that of the login page.
  expect(buildMainAppLoginRedirect(address)).toBe(
    "/login?returnTo=%2Fconversations%2Fabc%3Fx%3D1%23y",
  );
});
