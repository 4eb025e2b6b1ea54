import { create } from "zustand";
import * as z from "zod/mini";
import {
  readBrowserStorage,
  readStored,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";

export const SIDEBAR_STORAGE_KEY = "velquin-sidebar";
export const LEGACY_SIDEBAR_COLLAPSED_KEY = "velquin-sidebar-collapsed";

type SidebarState = {
  collapsed: boolean;
  setCollapsed: (collapsed: boolean | ((previous: boolean) => boolean)) => void;
  toggleCollapsed: () => void;
};

/** The form in which earlier versions have left it, too. */
const storedSchema = z.object({ state: z.object({ collapsed: z.boolean() }) });

/**
 * Whether the wide window's rail shows icons only, on every backend. Kept by hand: every page has a
 * sidebar, and what keeps the larger stores would weigh more than all of it.
 */
export const useSidebarStore = create<SidebarState>()((set) => ({
  collapsed:
    readStored("localStorage", SIDEBAR_STORAGE_KEY, storedSchema)?.state.collapsed ?? false,
  setCollapsed: (next) =>
    set(({ collapsed }) => ({ collapsed: typeof next === "function" ? next(collapsed) : next })),
  toggleCollapsed: () => set(({ collapsed }) => ({ collapsed: !collapsed })),
}));
useSidebarStore.subscribe(({ collapsed }) => {
  const stored: z.infer<typeof storedSchema> = { state: { collapsed } };
  writeBrowserStorage("localStorage", SIDEBAR_STORAGE_KEY, JSON.stringify(stored));
});

/** Older versions kept the flag under a name of its own. */
export function migrateCollapsedFlag(): void {
  const flag = readBrowserStorage("localStorage", LEGACY_SIDEBAR_COLLAPSED_KEY);
  if (flag === null) return;
  const isNew = readBrowserStorage("localStorage", SIDEBAR_STORAGE_KEY) === null;
  if (isNew && (flag === "true" || flag === "false")) {
    useSidebarStore.getState().setCollapsed(flag === "true");
  }
  writeBrowserStorage("localStorage", LEGACY_SIDEBAR_COLLAPSED_KEY, null);
}
migrateCollapsedFlag();
