import type { QueryClient } from "@tanstack/react-query";
import type { AgentProfile, AgentProfileDraft } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles/agent-profiles-service.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { takeAgentProfileTurn } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { saveAgentProfile } from "#/hooks/agent-profiles/use-save-agent-profile.ts";
import { applyDefaultProfileToSettings } from "#/hooks/llm-profiles/apply-default-profile-to-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { mergeAgentProfileSaveInput } from "#/utils/profiles/merge-agent-profile-save-input.ts";
import { clearProfileResourceRefs } from "#/utils/profiles/profile-resource-refs.ts";
import { isLockedDefaultProfile } from "../is-locked-default-profile.ts";
import type { AgentProfileSaveControl } from "../settings-form/use-agent-settings-form.ts";
import { type OpenedAgentProfile, waitForMigration } from "./open-agent-profile.ts";

/**
 * Sees to it that a save under the name meets this profile and no other. It goes by the profile's id:
 * an earlier try may have renamed it and failed later, and perhaps its answer never arrived.
 */
async function claimName(environment: ActiveBackend, loaded: AgentProfile | null, name: string) {
  const service = connect(environment, AgentProfilesService);
  const { profiles } = await service.listProfiles();
  const known = loaded && profiles.find(({ id }) => id && id === loaded.id);
  const currentName = known?.name ?? loaded?.name;
  if (currentName === name) return;
  // The list on the page may be older.
  if (profiles.some((profile) => profile.name === name)) {
    throw new Error(i18n.t(I18nKey.SETTINGS$AGENT_PROFILE_NAME_TAKEN));
  }
  if (currentName !== undefined) await service.renameProfile(currentName, name);
}

/**
 * Does what is left to do, in order, so that the user can simply try again after a failure. False
 * when the credentials could not be saved, which the user has been told.
 */
export async function saveOpenedProfile(
  queryClient: QueryClient,
  { environment, loaded, base }: OpenedAgentProfile,
  name: string,
  fields: AgentProfileDraft,
  credentials: AgentProfileSaveControl["credentials"],
): Promise<boolean> {
  await waitForMigration(queryClient, environment);
  if (credentials.isDirty) {
    const { save } = connect(environment, { save: credentials.save });
    if (!(await save({ silent: true }))) return false;
    credentials.reset();
  }

  const followsSettings =
    loaded !== null && isLockedDefaultProfile(name, environment) && fields.agent_kind === "velquin";
  const profile = mergeAgentProfileSaveInput(
    base,
    followsSettings ? clearProfileResourceRefs(fields) : fields,
  );
  await takeAgentProfileTurn(async () => {
    await claimName(environment, loaded, name);
    await saveAgentProfile(queryClient, { name, profile }, environment);
  });
  if (followsSettings) await applyDefaultProfileToSettings(queryClient, fields, environment);
  return true;
}
