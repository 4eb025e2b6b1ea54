import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { AgentProfileDraft } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { syncAgentSettingsKindAfterProfileSave } from "./sync-agent-settings-kind.ts";

type SaveAgentProfileVariables = {
  name: string;
  /** The whole profile: it replaces the one of that name. */
  profile: AgentProfileDraft;
};

export function useSaveAgentProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    async mutationFn({ name, profile }: SaveAgentProfileVariables) {
      const environment = getActiveBackend();
      const change = await AgentProfilesService.saveProfile(name, profile);
      await syncAgentSettingsKindAfterProfileSave(queryClient, name, environment);
      return change;
    },
    onSuccess: () => queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all }),
    meta: { disableToast: true },
  });
}
