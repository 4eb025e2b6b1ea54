/*
 * Keeps the flag for the folded rail and mirrors it to localStorage. Loading the module does the
 * work in a fixed order: the store reads the kept flag, the subscriber is attached, and then an
 * older flag is carried over. The migration has to come last, because it only sets the state and
 * relies on the subscriber to store it.
 */
import { create } from "zustand";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { keepFlag, readKeptFlag } from "./kept-flag.ts";

export const SIDEBAR_STORAGE_KEY = "velquin-sidebar";
export const LEGACY_SIDEBAR_COLLAPSED_KEY = "velquin-sidebar-collapsed";

type SidebarState = {
  collapsed: boolean;
  setCollapsed: (collapsed: boolean | ((previous: boolean) => boolean)) => void;
  toggleCollapsed: () => void;
};

/** Whether the wide window's rail shows icons only, on every backend. */
export const useSidebarStore = create<SidebarState>()((set) => ({
  collapsed: readKeptFlag(SIDEBAR_STORAGE_KEY, "collapsed"),
  setCollapsed: (next) =>
    set(({ collapsed }) => ({ collapsed: typeof next === "function" ? next(collapsed) : next })),
  toggleCollapsed: () => set(({ collapsed }) => ({ collapsed: !collapsed })),
}));
// There is no comparison here, so a migrated "false" is stored too, although it equals the
// default.
useSidebarStore.subscribe(({ collapsed }) => keepFlag(SIDEBAR_STORAGE_KEY, "collapsed", collapsed));

/** Older versions kept the flag under a name of its own. */
export function migrateCollapsedFlag(): void {
  const flag = readBrowserStorage("localStorage", LEGACY_SIDEBAR_COLLAPSED_KEY);
  if (flag === null) return;
  // Any text under the newer name counts as a choice already made, even one that can't be parsed.
  const isNew = readBrowserStorage("localStorage", SIDEBAR_STORAGE_KEY) === null;
  if (isNew && (flag === "true" || flag === "false")) {
    useSidebarStore.getState().setCollapsed(flag === "true");
  }
  writeBrowserStorage("localStorage", LEGACY_SIDEBAR_COLLAPSED_KEY, null);
}
migrateCollapsedFlag();
