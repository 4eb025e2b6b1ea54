/*
 * Joins the active backend's kind with the page's lock to a cloud and leaves the choice to
 * listVisibleNavItems, where the lock outranks the kind.
 */
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { listVisibleNavItems, type SettingsNavItem } from "./settings-nav-items.ts";

/** The pages that the active backend has. */
export function useSettingsNavItems(): SettingsNavItem[] {
  return listVisibleNavItems(useActiveBackend().backend.kind, getLockedCloudHost() !== null);
}
