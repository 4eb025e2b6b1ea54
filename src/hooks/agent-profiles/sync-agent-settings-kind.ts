import type { QueryClient } from "@tanstack/react-query";
import type { AgentProfileList, AgentProfileSummary } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { isActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { SETTINGS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { buildAgentSettingsDiffForProfile } from "#/utils/acp/agent-settings-diff.ts";
import { reportFailedChange } from "#/hooks/report-failed-change.ts";

/**
 * The settings of a cloud name an agent too, and have to name the one of the active profile. Never
 * fails: what led here has succeeded already. Ends quietly when the user goes to another backend.
 */
async function syncAgentSettingsKind(
  queryClient: QueryClient,
  environment: ActiveBackend,
  findProfile: (list: AgentProfileList) => AgentProfileSummary | undefined,
): Promise<void> {
  if (offers(environment.backend, "profilesOnly")) return;
  const profiles = connect(environment, AgentProfilesService);
  try {
    const summary = findProfile(await profiles.listProfiles());
    if (!summary) return;
    const { profile } = await profiles.getProfile(summary.name);
    const agent_settings_diff = buildAgentSettingsDiffForProfile(profile);
    await connect(environment, SettingsService).saveSettings({ agent_settings_diff });
    await queryClient.invalidateQueries({ queryKey: SETTINGS_QUERY_KEYS.personal() });
  } catch (error) {
    if (isActiveEnvironment(environment)) reportFailedChange(queryClient, error);
  }
}

export async function syncAgentSettingsKindAfterProfileActivation(
  queryClient: QueryClient,
  profileId: string,
  environment: ActiveBackend,
): Promise<void> {
  await syncAgentSettingsKind(queryClient, environment, ({ profiles }) =>
    profiles.find(({ id }) => id === profileId),
  );
}

/** Only the active profile counts. The list can't tell whether its kind was another one before. */
export async function syncAgentSettingsKindAfterProfileSave(
  queryClient: QueryClient,
  profileName: string,
  environment: ActiveBackend,
): Promise<void> {
  await syncAgentSettingsKind(queryClient, environment, ({ profiles, active_agent_profile_id }) =>
    profiles.find(({ id, name }) => name === profileName && id === active_agent_profile_id),
  );
}
