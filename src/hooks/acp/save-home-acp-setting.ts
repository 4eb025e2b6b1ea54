/*
 * Saves a model or effort choice where the next conversation will look for it. It first finds the
 * active profile among those of the given backend and organization, then patches that profile if
 * it is of the "acp" kind, and otherwise writes a diff to the settings.
 */
import type { QueryClient } from "@tanstack/react-query";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { SettingsService } from "#/api/settings/settings-service.ts";
import { updateAgentProfile } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { AGENT_PROFILES_QUERY_KEYS, AGENT_PROFILES_RETRY_OPTIONS } from "#/hooks/query-keys.ts";

/** Null leaves the choice to the agent. */
export type AcpSetting = { acp_model: string | null } | { acp_effort: string | null };

/** What the next conversation with an external agent begins with: its profile says so, or else the settings. */
export async function saveHomeAcpSetting(
  queryClient: QueryClient,
  patch: AcpSetting,
  environment: ActiveBackend,
): Promise<void> {
  const { profiles, active_agent_profile_id } = await queryClient.fetchQuery({
    ...AGENT_PROFILES_RETRY_OPTIONS,
    queryKey: [...AGENT_PROFILES_QUERY_KEYS.all, environment.backend.id, environment.orgId],
    // Bound to the environment passed in, so the list read and the place written belong to the
    // same backend.
    queryFn: () => connect(environment, AgentProfilesService).listProfiles(),
  });
  // Undefined when no profile has the active id, which leads to the settings branch below.
  const active = profiles.find(({ id }) => id === active_agent_profile_id);
  if (active?.agent_kind === "acp") {
    const options = { environment, throwOnError: true };
    await updateAgentProfile(queryClient, active.name, () => patch, options);
  } else await connect(environment, SettingsService).saveSettings({ agent_settings_diff: patch });
}
