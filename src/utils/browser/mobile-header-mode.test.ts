/*
 * Checks which paths get a way back in the header, and where it leads.
 */
import { expect, test } from "vitest";
import { getMobileHeaderMode } from "./mobile-header-mode.ts";

// "/pluginsx" proves that a prefix counts only together with its slash.
test.each<[path: string, backTo: string | undefined]>([
  ["/settings", undefined],
  ["/settings/app", "/settings"],
  ["/plugins", "/customize"],
  ["/plugins/x", "/customize"],
  ["/apps", "/customize"],
  ["/apps/x", undefined],
  ["/marketplace", undefined],
  ["/pluginsx", undefined],
])("in a narrow window the way back from %s leads to %s", (path, backTo) => {
  expect(getMobileHeaderMode(path)).toMatchObject(
    backTo ? { mode: "back", backTo } : { mode: "menu" },
  );
});
