/*
 * Checks which settings pages are listed for each kind of backend, and how an address is matched
 * to its entry.
 */
import { expect, test } from "vitest";
import { findNavItem, listVisibleNavItems, SETTINGS_NAV_ITEMS } from "./settings-nav-items.ts";

/**
 * The order matters, since toEqual compares the lists position by position.
 */
const common = ["agent-context", "verification", "conversation-limits", "runtime", "app"];

test.each([
  ["an agent server", "local", false, [...common, "experimental"]],
  ["a cloud", "cloud", false, ["meta-llm", "condenser", ...common]],
  ["a page that belongs to a cloud", "cloud", true, ["app"]],
] as const)("the pages of %s", (_, backendKind, isLockedToCloud, pages) => {
  const items = listVisibleNavItems(backendKind, isLockedToCloud);
  expect(items.map(({ to }) => to)).toEqual(pages.map((page) => `/settings/${page}`));
});

// "/settings/apple" begins with "/settings/app" too, so a bare prefix comparison would fail here;
// the match has to end at a slash.
test("a page has its title also below its own address, and by no other name", () => {
  expect(findNavItem(SETTINGS_NAV_ITEMS, "/settings/app/more")?.to).toBe("/settings/app");
  expect(findNavItem(SETTINGS_NAV_ITEMS, "/settings/apple")).toBeUndefined();
});
