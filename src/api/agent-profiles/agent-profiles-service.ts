import { type AgentProfileDraft, AgentProfilesClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { readProfileList } from "#/api/llm-profiles/read-profile-list.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";

/** The profile that every backend makes by itself when it has none. */
export const WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME = "default";

const CLOUD_PATH = "/api/agent-profiles";

function onAgentServer({ backend }: ActiveBackend) {
  const client = new AgentProfilesClient(getAgentServerClientOptions(backend));
  return {
    listProfiles: async () => readProfileList(await client.listAgentProfiles(), "profiles"),

    /**
     * Whoever saves what this returns asks for "encrypted" secrets, or the server gets back the mask in
     * place of a secret. A cloud keeps its secrets to itself and knows its own mask.
     */
    getProfile: (name: string, exposeSecrets?: "encrypted") =>
      client.getAgentProfile(name, { exposeSecrets }),

    /** Replaces the whole record: what is left out takes the backend's defaults. */
    saveProfile: (name: string, profile: AgentProfileDraft) =>
      client.saveAgentProfile(name, profile),

    deleteProfile: (name: string) => client.deleteAgentProfile(name),
    renameProfile: (name: string, newName: string) => client.renameAgentProfile(name, newName),

    /** Goes by the profile's id, not by its name. New conversations then start from it. */
    activateProfile: (profileId: string) => client.activateAgentProfile(profileId),
  };
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  const pathOf = (nameOrId: string) => `${CLOUD_PATH}/${encodePathSegment(nameOrId)}`;
  const send = <Answer>(method: string, path: string, body?: unknown) =>
    callCloudProxy<Answer>({ ...cloud, method, path, body });
  return {
    listProfiles: () => send("GET", CLOUD_PATH),
    getProfile: (name) => send("GET", pathOf(name)),
    saveProfile: (name, profile) => send("POST", pathOf(name), profile),
    deleteProfile: (name) => send("DELETE", pathOf(name)),
    renameProfile: (name, newName) => send("POST", `${pathOf(name)}/rename`, { new_name: newName }),
    activateProfile: (profileId) => send("POST", `${pathOf(profileId)}/activate`, {}),
  };
}

/** What conversations start from: an agent with its model, skills, servers and secrets. */
export const AgentProfilesService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active),
);
