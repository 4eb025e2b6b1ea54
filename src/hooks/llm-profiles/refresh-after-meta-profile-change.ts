/*
 * Makes the routers and the personal settings load anew after a router has changed.
 */
import type { QueryClient } from "@tanstack/react-query";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { META_PROFILES_QUERY_KEYS, SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** The settings tell of the active router. */
export async function refreshAfterMetaProfileChange(queryClient: QueryClient): Promise<void> {
  // Comes before the refetches, which could otherwise be given old settings.
  SettingsService.invalidateCache();
  await queryClient.invalidateQueries({ queryKey: META_PROFILES_QUERY_KEYS.all });
  await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
}
