import type { AgentProfile, LlmConfig } from "@velquin/agent-server-client";
import {
  AgentProfilesService,
  WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
} from "#/api/agent-profiles/agent-profiles-service.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import {
  profileSkillEnablement,
  type SkillEnablement,
} from "#/utils/extensions/skill-enablement.ts";

/** Null when the profile can't be read. Its secrets stay enciphered. */
export async function resolveLlmProfileSettings(profileName: string): Promise<LlmConfig | null> {
  try {
    return (await ProfilesService.getProfile(profileName, "encrypted")).config;
  } catch (error) {
    console.warn(`Falling back: could not resolve LLM profile ${profileName}`, error);
    return null;
  }
}

/** Null when the agent profile names no LLM profile, or one that can't be read. */
export async function resolveAgentProfileLlmSettings(
  agentProfileId: string,
): Promise<LlmConfig | null> {
  try {
    const { profiles } = await AgentProfilesService.listProfiles();
    const reference = profiles.find(({ id }) => id === agentProfileId)?.llm_profile_ref;
    return reference ? await resolveLlmProfileSettings(reference) : null;
  } catch (error) {
    console.warn(
      `Falling back to global agent settings: could not resolve the LLM for agent profile ${agentProfileId}`,
      error,
    );
    return null;
  }
}

/** Only the platform's own agents choose skills. */
function skillsOf(profile: AgentProfile): SkillEnablement | null {
  return profile.agent_kind === "velquin" ? profileSkillEnablement(profile) : null;
}

/**
 * The skills that the user chose for agents in general; null on a server without such a choice. Fails
 * when it can't be read, rather than start an agent with skills that were switched off.
 */
export async function resolveDefaultProfileSkillEnablement(): Promise<SkillEnablement | null> {
  try {
    const answer = await AgentProfilesService.getProfile(WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME);
    return skillsOf(answer.profile);
  } catch (error) {
    if (isSdkHttpStatusError(error, 404)) return null;
    throw error;
  }
}

/** The skills of an agent profile, or of the active one; null when it has none or can't be read. */
export async function resolveAgentProfileSkillEnablement(
  agentProfileId: string | null | undefined,
): Promise<SkillEnablement | null> {
  try {
    const { profiles, active_agent_profile_id } = await AgentProfilesService.listProfiles();
    const id = agentProfileId ?? active_agent_profile_id;
    const summary = profiles.find((profile) => profile.id === id);
    if (summary?.agent_kind !== "velquin") return null;
    return skillsOf((await AgentProfilesService.getProfile(summary.name)).profile);
  } catch (error) {
    console.warn("Falling back to global skill settings for the planner", error);
    return null;
  }
}
