/*
 * Checks which navigation paths are listed, and in which order, for several kinds of backend.
 */
import { expect, test } from "vitest";
import { type ExtensionsSupport, listExtensionsNavItems } from "./extensions-nav-items.ts";

/**
 * Everything off; each case overrides only what its backend has.
 */
const nothing: ExtensionsSupport = {
  isCloud: false,
  hasMarketplace: false,
  hasApps: false,
  hasUnifiedProfiles: false,
};

test.each<[string, Partial<ExtensionsSupport>, string]>([
  ["an agent server", { hasUnifiedProfiles: true }, "/plugins /apps"],
  [
    "an agent server with a marketplace",
    { hasUnifiedProfiles: true, hasMarketplace: true },
    "/marketplace /plugins /apps",
  ],
  ["a cloud", { isCloud: true }, "/mcp /skills"],
  ["a cloud with apps", { isCloud: true, hasApps: true }, "/mcp /skills /apps"],
  ["a cloud with unified agent profiles", { isCloud: true, hasUnifiedProfiles: true }, ""],
])("lists what there is to customize on %s", (_backend, support, paths) => {
  // Comparing joined paths checks order as well. The last case expects an empty string, as a cloud
  // with unified profiles but no apps or marketplace has nothing left to list.
  const items = listExtensionsNavItems({ ...nothing, ...support });
  expect(items.map(({ to }) => to).join(" ")).toBe(paths);
});
