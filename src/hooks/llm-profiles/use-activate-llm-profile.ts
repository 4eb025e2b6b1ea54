import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { ProfilesService } from "#/api/profiles-service.ts";
import { llmProfileMirrored } from "#/utils/profiles/agent-profile-changes.ts";
import { refreshAfterLlmProfileChange } from "./refresh-after-llm-profile-change.ts";
import { updateDefaultAgentProfile } from "#/hooks/agent-profiles/update-agent-profiles.ts";

/** Takes an LLM profile's name. The agent profile "default" of an agent server follows. */
export function useActivateLlmProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    async mutationFn(name: string) {
      const environment = getActiveBackend();
      const activation = await ProfilesService.activateProfile(name);
      void updateDefaultAgentProfile(queryClient, llmProfileMirrored(name), { environment });
      return activation;
    },
    onSuccess: () => refreshAfterLlmProfileChange(queryClient),
    meta: { disableToast: true },
  });
}
