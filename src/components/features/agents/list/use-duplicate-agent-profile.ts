/*
 * Copies an agent profile on the active backend: it picks a name from those listed, reads the
 * source with its secrets encrypted, and saves the remaining fields as a new draft.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { AgentProfileDraft } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { connect } from "#/api/connect.ts";
import { saveAgentProfile } from "#/hooks/agent-profiles/use-save-agent-profile.ts";
import { findCopyName } from "./find-copy-name.ts";

/** Takes an agent profile's name, and gives that of the copy. */
export function useDuplicateAgentProfile() {
  const queryClient = useQueryClient();
  return useMutation({
    async mutationFn(name: string) {
      // Taken once and used for reading and saving, so that a switch of backend in between can't
      // send the copy elsewhere.
      const environment = getActiveBackend();
      const profiles = connect(environment, AgentProfilesService);
      const { profiles: listed } = await profiles.listProfiles();
      const copyName = findCopyName(
        name,
        listed.map((other) => other.name),
      );
      const { profile } = await profiles.getProfile(name, "encrypted");
      // The id, name, revision and schema version belong to the stored source, so the draft goes
      // without them.
      const { id: _id, name: _name, revision: _revision, schema_version: _, ...fields } = profile;
      const copy = fields as AgentProfileDraft;
      await saveAgentProfile(queryClient, { name: copyName, profile: copy }, environment);
      return copyName;
    },
    meta: { disableToast: true },
  });
}
