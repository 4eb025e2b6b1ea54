// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";

// The store reads storage when its module is loaded, so each case needs a fresh module as well as
// empty storage.
beforeEach(() => {
  localStorage.clear();
  vi.resetModules();
});

const isCollapsed = async () => {
  const { useSidebarStore } = await import("./sidebar-store.ts");
  return useSidebarStore.getState().collapsed;
};

// A value under the newer name wins over the older flag, and neither "yes" nor broken JSON counts
// as true.
test.each([
  ["true", null, true],
  ["yes", null, false],
  ["true", '{"state":{"collapsed":false},"version":0}', false],
  [null, '{"state":{"collapsed":true},"version":0}', true],
  [null, "{", false],
])("an older flag %s beside %s gives %s, and is gone", async (legacy, stored, collapsed) => {
  if (legacy) localStorage.setItem("velquin-sidebar-collapsed", legacy);
  if (stored) localStorage.setItem("velquin-sidebar", stored);
  expect(await isCollapsed()).toBe(collapsed);
  expect(localStorage.getItem("velquin-sidebar-collapsed")).toBeNull();
  // The older flag is gone by now, so the second load shows what was really carried over.
  vi.resetModules();
  expect(await isCollapsed()).toBe(collapsed);
});
