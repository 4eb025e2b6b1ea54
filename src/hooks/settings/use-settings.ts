import { useQuery } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { openSettings } from "#/api/settings/settings-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { DEFAULT_SETTINGS, isSubstituteSettings, type Settings } from "#/api/settings/settings.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { CONFIG_CACHE_OPTIONS, SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

export async function getSettingsQueryFn(
  scope = "personal",
  active = getActiveBackend(),
): Promise<Settings> {
  if (scope !== "personal") throw new Error(`Unsupported settings scope: ${scope}`);
  return openSettings(active).getSettings();
}

/**
 * The settings of the active backend; the defaults when there is no backend, or none that keeps
 * settings. `isSubstituteSettings` tells when they could not be read: a form must not start from such
 * a record, since saving it would overwrite what the user really has.
 */
export function useSettings(scope = "personal") {
  const active = useActiveBackend();
  const hasBackend = !isNoBackend(active.backend);
  const query = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: [...SETTINGS_QUERY_KEYS.byScope(scope), active.backend.id, active.orgId],
    queryFn: async ({ client, queryKey }) => {
      const settings = await getSettingsQueryFn(scope, active);
      if (!isSubstituteSettings(settings)) return settings;
      // What was shown before stays on the screen.
      const shown = client.getQueryData<Settings>(queryKey);
      if (!shown || shown.is_substitute === "defaults") return settings;
      const { substitute_reason } = settings;
      return { ...shown, is_substitute: "outdated" as const, substitute_reason };
    },
    enabled: hasBackend,
    placeholderData: hasBackend ? undefined : DEFAULT_SETTINGS,
    staleTime: ({ state }) =>
      isSubstituteSettings(state.data) ? 0 : CONFIG_CACHE_OPTIONS.staleTime,
    gcTime: CONFIG_CACHE_OPTIONS.gcTime,
    refetchOnWindowFocus: false,
    // A backend without settings, which each further part of a screen would ask again.
    retryOnMount: false,
  });
  return isSdkHttpStatusError(query.error, 404) ? { ...query, data: DEFAULT_SETTINGS } : query;
}
