/*
 * Activates an agent profile on the active backend and shows the choice in the cached lists before
 * the answer comes. The mutation patches the lists first, then activates the profile and syncs the
 * agent kind in the settings; a failure in either step puts the old lists back. After success the
 * settings service drops its cache, and then the profile and settings queries are read again.
 */
import { type QueryClient, useMutation, useQueryClient } from "@tanstack/react-query";
import type { AgentProfileList } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import {
  ACTIVATE_AGENT_PROFILE_MUTATION_KEY,
  AGENT_PROFILES_QUERY_KEYS,
  SETTINGS_QUERY_KEYS,
} from "#/hooks/query-keys.ts";
import { syncAgentSettingsKindAfterProfileActivation } from "./sync-agent-settings-kind.ts";

/** Shows the choice before the backend has answered. Returns how to take it back. */
async function showAsActive(queryClient: QueryClient, profileId: string): Promise<() => void> {
  const lists = { queryKey: AGENT_PROFILES_QUERY_KEYS.all };
  // A read already under way could otherwise land after the patch and overwrite it with the former
  // choice.
  await queryClient.cancelQueries(lists);
  // Single profiles are kept below the same key, and lists of other backends too.
  const changed = queryClient
    .getQueriesData<Partial<AgentProfileList>>(lists)
    .filter(([, list]) => list?.profiles?.some(({ id }) => id === profileId));
  for (const [queryKey, list] of changed) {
    // The spread makes a new object, so `changed` still holds the former list for the way back.
    queryClient.setQueryData(queryKey, { ...list, active_agent_profile_id: profileId });
  }
  return () => {
    for (const [queryKey, list] of changed) queryClient.setQueryData(queryKey, list);
  };
}

/** Takes an agent profile's id. */
export function useActivateAgentProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: ACTIVATE_AGENT_PROFILE_MUTATION_KEY,
    onMutate: (profileId: string) => showAsActive(queryClient, profileId),
    async mutationFn(profileId) {
      const environment = getActiveBackend();
      const activation = await AgentProfilesService.activateProfile(profileId);
      await syncAgentSettingsKindAfterProfileActivation(queryClient, profileId, environment);
      return activation;
    },
    onError: (_error, _profileId, takeBack) => takeBack?.(),
    async onSuccess() {
      // Comes before the invalidations, so that a settings query reading again doesn't meet the
      // service's old cache.
      SettingsService.invalidateCache();
      await queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all });
      await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
    },
  });
}
