import { useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { ensureDefaultAgentProfileMigrated } from "#/hooks/agent-profiles/default-agent-profile-migration.ts";
import { useActivateAgentProfile } from "#/hooks/agent-profiles/use-activate-agent-profile.ts";
import { type OnboardingAgent, storeOnboardingAgentProfile } from "./store-agent-profile.ts";

/**
 * Lets the next conversations run with the agent. Never fails: whoever is new here can't do anything
 * about it, and finds the agent among the profiles later.
 */
export function useApplyOnboardingAgentProfile() {
  const queryClient = useQueryClient();
  const { mutateAsync: activate } = useActivateAgentProfile();

  return async (agent: OnboardingAgent): Promise<void> => {
    const environment = getActiveBackend();
    const { backend } = environment;
    try {
      if (offers(backend, "profilesOnly")) {
        // Whoever needs it next tries again.
        await ensureDefaultAgentProfileMigrated(queryClient, backend.id).catch(() => {});
      }
      const id = await storeOnboardingAgentProfile(queryClient, environment, agent);
      assertActiveEnvironment(environment);
      if (id) await activate(id);
    } catch (error) {
      console.error("Failed to configure onboarding agent profile:", error);
    }
  };
}
