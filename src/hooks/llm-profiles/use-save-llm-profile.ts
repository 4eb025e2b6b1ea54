/*
 * Saves an LLM profile under a name and, on success only, runs the refresh that other profile
 * changes use too. The mutation waits for what that refresh returns. No backend is passed on here,
 * so the hook itself pins none.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { SaveLlmProfileRequest } from "@velquin/agent-server-client";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { refreshAfterLlmProfileChange } from "./refresh-after-llm-profile-change.ts";

type SaveLlmProfileVariables = { name: string; request: SaveLlmProfileRequest };

export function useSaveLlmProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: ({ name, request }: SaveLlmProfileVariables) =>
      ProfilesService.saveProfile(name, request),
    onSuccess: () => refreshAfterLlmProfileChange(queryClient),
    meta: { disableToast: true },
  });
}
