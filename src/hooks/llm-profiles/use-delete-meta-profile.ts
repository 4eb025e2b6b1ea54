import { useMutation, useQueryClient } from "@tanstack/react-query";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { MetaProfilesService } from "#/api/llm-profiles/meta-profiles-service.ts";
import { updateAllAgentProfiles } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { metaProfileRefCleared } from "#/utils/profiles/agent-profile-changes.ts";
import { refreshAfterMetaProfileChange } from "./refresh-after-meta-profile-change.ts";

/** Takes the name of a router, and takes that away from the agents that use it first. */
export function useDeleteMetaProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    async mutationFn(name: string) {
      const environment = getActiveBackend();
      await updateAllAgentProfiles(queryClient, metaProfileRefCleared(name), {
        environment,
        throwOnError: true,
      });
      try {
        await connect(environment, MetaProfilesService).deleteMetaProfile(name);
      } catch (error) {
        // An earlier try has deleted it, and only its answer got lost.
        if (!isSdkHttpStatusError(error, 404)) throw error;
      }
    },
    async onSuccess() {
      await refreshAfterMetaProfileChange(queryClient);
      await queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all });
    },
    meta: { disableToast: true },
  });
}
