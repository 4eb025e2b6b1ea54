import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { AgentProfileDraft } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { saveAgentProfile } from "#/hooks/agent-profiles/use-save-agent-profile.ts";

export function useDuplicateAgentProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    async mutationFn({ name, copyName }: { name: string; copyName: string }) {
      const environment = getActiveBackend();
      const profiles = connect(environment, AgentProfilesService);
      const { profile } = await profiles.getProfile(name, "encrypted");
      const { id: _id, name: _name, revision: _revision, schema_version: _, ...fields } = profile;
      const copy = fields as AgentProfileDraft;
      await saveAgentProfile(queryClient, { name: copyName, profile: copy }, environment);
    },
    meta: { disableToast: true },
  });
}
