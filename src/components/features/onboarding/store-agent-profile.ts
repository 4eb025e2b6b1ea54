import type { QueryClient } from "@tanstack/react-query";
import type { AgentProfile, AgentProfileDraft } from "@velquin/agent-server-client";
import {
  AgentProfilesService,
  WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
} from "#/api/agent-profiles/agent-profiles-service.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect, type Connected } from "#/api/connect.ts";
import { readProfile, takeAgentProfileTurn } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { saveAgentProfile } from "#/hooks/agent-profiles/use-save-agent-profile.ts";
import { mergeAgentProfileSaveInput } from "#/utils/profiles/merge-agent-profile-save-input.ts";

const MAX_ACP_PROFILE_NAMES = 10;

/** What the onboarding says of an agent. All else is up to the backend. */
export type OnboardingAgent =
  | { agent_kind: "velquin"; llm_profile_ref: string }
  | { agent_kind: "acp"; acp_server: string; acp_model?: string };

/** The profile of an external agent, or the first free name for it. */
async function findAcpProfile(
  providerKey: string,
  profiles: Connected<typeof AgentProfilesService>,
): Promise<{ name: string; stored: AgentProfile | null }> {
  for (let attempt = 1; attempt <= MAX_ACP_PROFILE_NAMES; attempt++) {
    const name = attempt === 1 ? providerKey : `${providerKey}-${attempt}`;
    const stored = await readProfile(name, profiles);
    const isOwn = stored?.agent_kind === "acp" && stored.acp_server === providerKey;
    if (!stored || isOwn) return { name, stored };
  }
  throw new Error(`No free agent profile name for ${providerKey}`);
}

/**
 * Sees to it that there is a profile for the chosen agent, and returns its id. The platform's own
 * agent has its well-known one; a profile that the user has made for an external one stays as it is.
 */
export async function storeOnboardingAgentProfile(
  queryClient: QueryClient,
  environment: ActiveBackend,
  agent: OnboardingAgent,
): Promise<string | undefined> {
  const profiles = connect(environment, AgentProfilesService);
  // The choice of a language model waits there to be written to the same profile.
  return takeAgentProfileTurn(async () => {
    let name = WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME;
    let profile: AgentProfileDraft = agent;
    if (agent.agent_kind === "acp") {
      const found = await findAcpProfile(agent.acp_server, profiles);
      if (found.stored) return found.stored.id;
      name = found.name;
    } else {
      profile = mergeAgentProfileSaveInput(await readProfile(name, profiles), agent);
    }
    await saveAgentProfile(queryClient, { name, profile }, environment);
    return (await profiles.getProfile(name)).profile.id;
  });
}
