import { type QueryClient, queryOptions } from "@tanstack/react-query";
import {
  AgentProfilesService,
  WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
} from "#/api/agent-profiles/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { takeAgentProfileTurn } from "./update-agent-profiles.ts";
import { editStoredProfile } from "#/utils/profiles/edit-stored-profile.ts";
import { AGENT_PROFILES_QUERY_KEYS, SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";

/**
 * Conversations once took their agent from the settings; now all start from a profile. Once for every
 * agent server, this brings the settings into its profile "default". Tells whether it had to.
 */
async function migrateDefaultAgentProfile(environment: ActiveBackend): Promise<boolean> {
  const settingsService = connect(environment, SettingsService);
  const agentProfiles = connect(environment, AgentProfilesService);
  const llmProfiles = connect(environment, ProfilesService);

  // The mark never goes away again, so that only its absence has to be asked for anew.
  if ((await settingsService.getKnownSettings()).default_profile_migrated) return false;
  // Masked secrets would be saved as the mask.
  const settings = await settingsService.fetchSettingsFromApi("encrypted");
  const preferences = settings.misc_settings?.app_preferences ?? {};
  if (preferences.default_profile_migrated) return false;

  // It knows the whole catalogue of skills, and runs once.
  const { buildDefaultProfileMigration } =
    await import("#/utils/profiles/build-default-profile-migration.ts");
  const name = WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME;
  const { profiles } = await agentProfiles.listProfiles();
  if (profiles.some((profile) => profile.name === name && profile.agent_kind === "velquin")) {
    const { profile } = await agentProfiles.getProfile(name, "encrypted");
    if (profile.agent_kind === "velquin") {
      // When the active one can't be told, the agent keeps the one that it has.
      const llmProfile = (await llmProfiles.listProfiles().catch(() => null))?.active_profile;
      const migrated = editStoredProfile(profile, {
        ...buildDefaultProfileMigration({
          ...preferences,
          agent_settings: settings.agent_settings,
        }),
        mcp_server_refs: null,
        secret_refs: null,
        ...(llmProfile && { llm_profile_ref: llmProfile }),
      });
      await agentProfiles.saveProfile(name, migrated);
    }
  }
  await settingsService.saveSettings({ default_profile_migrated: true });
  return true;
}

/** Runs the migration of a backend, which has to be the active one. */
export function migrationQuery(queryClient: QueryClient, backendId: string) {
  return queryOptions({
    queryKey: ["default-profile-migration", backendId],
    async queryFn() {
      const active = getActiveBackend();
      const environment = { ...active, backend: { ...active.backend, id: backendId } };
      if (await takeAgentProfileTurn(() => migrateDefaultAgentProfile(environment))) {
        await Promise.all([
          queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all }),
          queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.all }),
        ]);
      }
      return true;
    },
    staleTime: Infinity,
    retry: false,
    meta: { disableToast: true },
  });
}

/** For whoever needs the profile "default" as it will stay. Tries again what has failed before. */
export async function ensureDefaultAgentProfileMigrated(
  queryClient: QueryClient,
  backendId: string,
): Promise<void> {
  await queryClient.fetchQuery(migrationQuery(queryClient, backendId));
}
