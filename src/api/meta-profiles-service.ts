/*
 * Lists, reads, saves, deletes and activates meta profiles on whichever backend is active. Each
 * method asks `isCloudActive` when it is called, then goes either to the cloud functions or to a
 * newly opened agent server client. Nothing is kept between calls, so a switch of backend counts
 * from the next call on.
 */
import {
  type MetaProfile,
  type MetaProfileConfig,
  type MetaProfileList,
  MetaProfilesClient,
  type ProfileChange,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import {
  activateCloudMetaProfile,
  deleteCloudMetaProfile,
  fetchCloudMetaProfile,
  fetchCloudMetaProfiles,
  saveCloudMetaProfile,
} from "./cloud/meta-profiles-service.api.ts";
import { readProfileList } from "./llm-profiles/read-profile-list.ts";

/**
 * Opened per call, since the options have to be those of the moment.
 */
const openClient = () => new MetaProfilesClient(getAgentServerClientOptions());

/** How a model router picks the LLM profile for a task. */
export const MetaProfilesService = {
  async listMetaProfiles(): Promise<MetaProfileList> {
    if (isCloudActive()) return fetchCloudMetaProfiles();
    // The server's answer is checked under its "meta_profiles" key before a screen gets it; the
    // cloud's list is passed on as it comes.
    return readProfileList(await openClient().listMetaProfiles(), "meta_profiles");
  },

  async getMetaProfile(name: string): Promise<MetaProfile> {
    return isCloudActive() ? fetchCloudMetaProfile(name) : openClient().getMetaProfile(name);
  },

  async saveMetaProfile(name: string, config: MetaProfileConfig): Promise<ProfileChange> {
    return isCloudActive()
      ? saveCloudMetaProfile(name, config)
      : openClient().saveMetaProfile(name, config);
  },

  async deleteMetaProfile(name: string): Promise<ProfileChange> {
    return isCloudActive() ? deleteCloudMetaProfile(name) : openClient().deleteMetaProfile(name);
  },

  async activateMetaProfile(name: string): Promise<ProfileChange> {
    return isCloudActive()
      ? activateCloudMetaProfile(name)
      : openClient().activateMetaProfile(name);
  },
};
