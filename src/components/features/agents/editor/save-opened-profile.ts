import type { QueryClient } from "@tanstack/react-query";
import type { AgentProfile, AgentProfileDraft } from "@velquin/agent-server-client";
import { AgentProfilesService } from "#/api/agent-profiles-service.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ensureDefaultAgentProfileMigrated } from "#/hooks/agent-profiles/default-agent-profile-migration.ts";
import { takeAgentProfileTurn } from "#/hooks/agent-profiles/update-agent-profiles.ts";
import { saveAgentProfile } from "#/hooks/agent-profiles/use-save-agent-profile.ts";
import { applyDefaultProfileToSettings } from "#/hooks/llm-profiles/apply-default-profile-to-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { mergeAgentProfileSaveInput } from "#/utils/profiles/merge-agent-profile-save-input.ts";
import { clearProfileResourceRefs } from "#/utils/profiles/profile-resource-refs.ts";
import { isLockedDefaultProfile } from "../is-locked-default-profile.ts";
import type { AgentProfileSaveControl } from "../settings-form/use-agent-settings-form.ts";
import type { OpenedAgentProfile } from "./open-agent-profile.ts";

/**
 * Goes by the profile's id: an earlier try may have renamed it and failed later, and perhaps its
 * answer never arrived.
 */
async function renameProfile(environment: ActiveBackend, loaded: AgentProfile, newName: string) {
  const service = connect(environment, AgentProfilesService);
  const { profiles } = await service.listProfiles();
  const currentName = profiles.find(({ id }) => id && id === loaded.id)?.name ?? loaded.name;
  if (currentName !== newName) await service.renameProfile(currentName, newName);
}

/** A save would replace the profile that has the name, of which the page's own list may not tell. */
async function claimName({ environment, requestedNames }: OpenedAgentProfile, name: string) {
  if (!requestedNames.has(name)) {
    const { profiles } = await connect(environment, AgentProfilesService).listProfiles();
    if (profiles.some((profile) => profile.name === name)) {
      throw new Error(i18n.t(I18nKey.SETTINGS$AGENT_PROFILE_NAME_TAKEN));
    }
  }
  requestedNames.add(name);
}

/**
 * Does what is left to do, in order, so that the user can simply try again after a failure. False
 * when the credentials could not be saved, which the user has been told.
 */
export async function saveOpenedProfile(
  queryClient: QueryClient,
  opened: OpenedAgentProfile,
  name: string,
  fields: AgentProfileDraft,
  credentials: AgentProfileSaveControl["credentials"],
): Promise<boolean> {
  const { environment, loaded, base } = opened;
  if (offers(environment.backend, "profilesOnly")) {
    await ensureDefaultAgentProfileMigrated(queryClient, environment.backend.id);
  }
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
    if (loaded) await renameProfile(environment, loaded, name);
    else await claimName(opened, name);
    await saveAgentProfile(queryClient, { name, profile }, environment);
  });
  if (followsSettings) await applyDefaultProfileToSettings(queryClient, fields, environment);
  return true;
}
