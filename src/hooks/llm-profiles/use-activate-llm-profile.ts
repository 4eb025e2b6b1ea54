import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { activateLlmProfile } from "./activate-llm-profile.ts";
import { refreshAfterLlmProfileChange } from "./refresh-after-llm-profile-change.ts";

/** Takes an LLM profile's name. The agent profile "default" of an agent server follows. */
export function useActivateLlmProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (name: string) => activateLlmProfile(queryClient, name, getActiveBackend()),
    onSuccess: () => refreshAfterLlmProfileChange(queryClient),
    meta: { disableToast: true },
  });
}
