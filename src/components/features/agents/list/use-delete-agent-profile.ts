/*
 * Deletes an agent profile by name and then invalidates the cached agent profile queries; a 404
 * passes as success, so that a list still showing a profile removed elsewhere gets refreshed as
 * well.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

/** Takes an agent profile's name. One that is gone already counts as deleted. */
export function useDeleteAgentProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    async mutationFn(name: string) {
      try {
        await AgentProfilesService.deleteProfile(name);
      } catch (error) {
        if (getHttpStatus(error) !== 404) throw error;
      }
    },
    onSuccess: () => queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all }),
    meta: { disableToast: true },
  });
}
