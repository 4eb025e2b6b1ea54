import { type MetaProfileConfig, MetaProfilesClient } from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { readProfileList } from "./read-profile-list.ts";

function onAgentServer({ backend }: ActiveBackend) {
  const client = new MetaProfilesClient(getAgentServerClientOptions(backend));
  return {
    listMetaProfiles: async () => readProfileList(await client.listMetaProfiles(), "meta_profiles"),
    getMetaProfile: (name: string) => client.getMetaProfile(name),
    saveMetaProfile: (name: string, config: MetaProfileConfig) =>
      client.saveMetaProfile(name, config),
    deleteMetaProfile: (name: string) => client.deleteMetaProfile(name),
    activateMetaProfile: (name: string) => client.activateMetaProfile(name),
  };
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  if (!cloud.orgId) {
    throw new Error("Cloud Model Router settings require an organization-bound backend.");
  }
  const base = `/api/organizations/${encodePathSegment(cloud.orgId)}/meta-profiles`;
  const pathOf = (name: string) => `${base}/${encodePathSegment(name)}`;
  const send = <Answer>(method: string, path: string, body?: unknown) =>
    callCloudProxy<Answer>({ ...cloud, method, path, body });
  return {
    listMetaProfiles: () => send("GET", base),
    getMetaProfile: (name) => send("GET", pathOf(name)),
    saveMetaProfile: (name, config) => send("POST", pathOf(name), config),
    deleteMetaProfile: (name) => send("DELETE", pathOf(name)),
    activateMetaProfile: (name) => send("POST", `${pathOf(name)}/activate`, {}),
  };
}

/** How a model router picks the LLM profile for a task. */
export const MetaProfilesService = defineService((active) =>
  active.backend.kind === "cloud" ? onCloud(active) : onAgentServer(active),
);
