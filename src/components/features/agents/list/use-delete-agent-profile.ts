import { useMutation, useQueryClient } from "@tanstack/react-query";
import { AgentProfilesService } from "#/api/agent-profiles-service.ts";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";

/** Takes an agent profile's name. */
export function useDeleteAgentProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (name: string) => AgentProfilesService.deleteProfile(name),
    onSuccess: () => queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all }),
    meta: { disableToast: true },
  });
}
