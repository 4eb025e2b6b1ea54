import {
  type AgentProfileActivation,
  type AgentProfileAnswer,
  type AgentProfileDraft,
  type AgentProfileList,
  AgentProfilesClient,
  type ProfileChange,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import {
  activateCloudAgentProfile,
  deleteCloudAgentProfile,
  getCloudAgentProfile,
  listCloudAgentProfiles,
  renameCloudAgentProfile,
  saveCloudAgentProfile,
} from "./cloud/agent-profiles-service.api.ts";
import { readProfileList } from "./llm-profiles/read-profile-list.ts";

/** The profile that every backend makes by itself when it has none. */
export const WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME = "default";

const openClient = () => new AgentProfilesClient(getAgentServerClientOptions());

/** What conversations start from: an agent with its model, skills, servers and secrets. */
export const AgentProfilesService = {
  async listProfiles(): Promise<AgentProfileList> {
    if (isCloudActive()) return listCloudAgentProfiles();
    return readProfileList(await openClient().listAgentProfiles(), "profiles");
  },

  /**
   * Whoever saves what this returns asks for "encrypted" secrets, or the server gets back the mask in
   * place of a secret. A cloud keeps its secrets to itself and knows its own mask.
   */
  async getProfile(name: string, exposeSecrets?: "encrypted"): Promise<AgentProfileAnswer> {
    if (isCloudActive()) return getCloudAgentProfile(name);
    return openClient().getAgentProfile(name, { exposeSecrets });
  },

  /** Replaces the whole record: what is left out takes the backend's defaults. */
  async saveProfile(name: string, profile: AgentProfileDraft): Promise<ProfileChange> {
    return isCloudActive()
      ? saveCloudAgentProfile(name, profile)
      : openClient().saveAgentProfile(name, profile);
  },

  async deleteProfile(name: string): Promise<ProfileChange> {
    return isCloudActive() ? deleteCloudAgentProfile(name) : openClient().deleteAgentProfile(name);
  },

  async renameProfile(name: string, newName: string): Promise<ProfileChange> {
    return isCloudActive()
      ? renameCloudAgentProfile(name, newName)
      : openClient().renameAgentProfile(name, newName);
  },

  /** Goes by the profile's id, not by its name. New conversations then start from it. */
  async activateProfile(profileId: string): Promise<AgentProfileActivation> {
    return isCloudActive()
      ? activateCloudAgentProfile(profileId)
      : openClient().activateAgentProfile(profileId);
  },
};
