/*
 * Manages the agent profiles of a cloud, with one proxy request for each operation. No backend is
 * passed along, so the proxy settles which one is asked. Nothing is caught here: a failed request
 * rejects for the caller to handle.
 */
import type {
  AgentProfileActivation,
  AgentProfileAnswer,
  AgentProfileDraft,
  AgentProfileList,
  ProfileChange,
} from "@velquin/agent-server-client";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { callCloudProxy } from "./proxy.ts";

const AGENT_PROFILES_PATH = "/api/agent-profiles";
/**
 * Encoding keeps a name within one segment of the path: "a/b" becomes "a%2Fb" and can't reach
 * another route.
 */
const profilePath = (nameOrId: string) => `${AGENT_PROFILES_PATH}/${encodePathSegment(nameOrId)}`;

export async function listCloudAgentProfiles(): Promise<AgentProfileList> {
  return callCloudProxy({ method: "GET", path: AGENT_PROFILES_PATH });
}

export async function getCloudAgentProfile(name: string): Promise<AgentProfileAnswer> {
  return callCloudProxy({ method: "GET", path: profilePath(name) });
}

export async function saveCloudAgentProfile(
  name: string,
  profile: AgentProfileDraft,
): Promise<ProfileChange> {
  return callCloudProxy({ method: "POST", path: profilePath(name), body: profile });
}

export async function deleteCloudAgentProfile(name: string): Promise<ProfileChange> {
  return callCloudProxy({ method: "DELETE", path: profilePath(name) });
}

export async function renameCloudAgentProfile(
  name: string,
  newName: string,
): Promise<ProfileChange> {
  // Only the old name is part of the address; the new one travels in the body and needs no
  // encoding.
  const body = { new_name: newName };
  return callCloudProxy({ method: "POST", path: `${profilePath(name)}/rename`, body });
}

export async function activateCloudAgentProfile(id: string): Promise<AgentProfileActivation> {
  return callCloudProxy({ method: "POST", path: `${profilePath(id)}/activate`, body: {} });
}
