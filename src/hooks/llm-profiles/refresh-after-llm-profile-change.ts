/*
 * Makes the LLM profiles and the personal settings load anew after a profile has changed.
 */
import type { QueryClient } from "@tanstack/react-query";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { LLM_PROFILES_QUERY_KEYS, SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** The backend copies its active profile into the settings. */
export async function refreshAfterLlmProfileChange(queryClient: QueryClient): Promise<void> {
  // Comes first, or the refetch below could be given the old settings.
  SettingsService.invalidateCache();
  await queryClient.invalidateQueries({ queryKey: LLM_PROFILES_QUERY_KEYS.all });
  await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
}
