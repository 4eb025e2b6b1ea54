/*
 * Saves a whole agent profile, as a mutation for components and as a plain function for longer
 * operations. Both take one path: save, sync the agent kind in the settings, then invalidate the
 * profile queries.
 */
import { type QueryClient, useMutation, useQueryClient } from "@tanstack/react-query";
import type { AgentProfileDraft, ProfileChange } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { syncAgentSettingsKindAfterProfileSave } from "./sync-agent-settings-kind.ts";

type SaveAgentProfileVariables = {
  name: string;
  /** The whole profile: it replaces the one of that name. */
  profile: AgentProfileDraft;
};

/** For operations of several steps, which hand in where they began. */
export async function saveAgentProfile(
  queryClient: QueryClient,
  { name, profile }: SaveAgentProfileVariables,
  environment = getActiveBackend(),
): Promise<ProfileChange> {
  // The same environment goes to the sync below, so both steps stay on one backend even if the
  // user switches in between.
  const change = await connect(environment, AgentProfilesService).saveProfile(name, profile);
  await syncAgentSettingsKindAfterProfileSave(queryClient, name, environment);
  await queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all });
  return change;
}

export function useSaveAgentProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    // Hands in no environment, so the backend active when the save begins is taken.
    mutationFn: (variables: SaveAgentProfileVariables) => saveAgentProfile(queryClient, variables),
    meta: { disableToast: true },
  });
}
