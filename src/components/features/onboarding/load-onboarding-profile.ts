import type { LlmConfig } from "@velquin/agent-server-client";
import {
  AgentProfilesService,
  WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
} from "#/api/agent-profiles/agent-profiles-service.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";

type OnboardingProfile = {
  /** Null for a new one. */
  profileName: string | null;
  config: LlmConfig;
};

/** The LLM profile that new conversations use, with its key as the server can take it back. */
export async function loadOnboardingProfile(
  environment: ActiveBackend,
): Promise<OnboardingProfile> {
  const llmProfiles = connect(environment, ProfilesService);
  // First: answering it, a server makes profiles of the settings that an older version has left.
  // One that has no agent profiles at all still has an LLM profile.
  const agents = await connect(environment, AgentProfilesService)
    .listProfiles()
    .catch(() => null);
  const { profiles, active_profile } = await llmProfiles.listProfiles();
  const defaultAgent = agents?.profiles.find(
    ({ name }) => name === WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
  );
  const profileName = [active_profile, defaultAgent?.llm_profile_ref].find(
    (wanted) => wanted && profiles.some(({ name }) => name === wanted),
  );
  if (!profileName) return { profileName: null, config: {} };
  const { config } = await llmProfiles.getProfile(profileName, "encrypted");
  return { profileName, config };
}
