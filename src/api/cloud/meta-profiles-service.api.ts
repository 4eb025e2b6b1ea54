/*
 * Reads, saves, deletes and activates the meta profiles of the organisation selected on the active
 * cloud. The exported functions give a method and a sub-path to request, which looks up backend
 * and organisation anew for each call, so nothing here has to be reset when the user switches.
 */
import type {
  MetaProfile,
  MetaProfileConfig,
  MetaProfileList,
  ProfileChange,
} from "@velquin/agent-server-client";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { callCloudProxy } from "./proxy.ts";

const NO_ORGANIZATION = "Cloud Model Router settings require an organization-bound backend.";

/** Only organisations have meta profiles. */
async function request<Answer>(method: string, subPath: string, body?: unknown): Promise<Answer> {
  const target = getActiveCloudBackend(NO_ORGANIZATION);
  // The path can't be built without an organisation. As request is async, this error reaches
  // callers as a rejected promise.
  if (!target.orgId) throw new Error(NO_ORGANIZATION);
  const base = `/api/organizations/${encodePathSegment(target.orgId)}/meta-profiles`;
  return callCloudProxy({ ...target, method, path: base + subPath, body });
}

/**
 * A name is one path segment: a slash in it must not lead to another route.
 */
const profilePath = (name: string) => `/${encodePathSegment(name)}`;

export async function fetchCloudMetaProfiles(): Promise<MetaProfileList> {
  return request("GET", "");
}

export async function fetchCloudMetaProfile(name: string): Promise<MetaProfile> {
  return request("GET", profilePath(name));
}

export async function saveCloudMetaProfile(
  name: string,
  config: MetaProfileConfig,
): Promise<ProfileChange> {
  return request("POST", profilePath(name), config);
}

export async function deleteCloudMetaProfile(name: string): Promise<ProfileChange> {
  return request("DELETE", profilePath(name));
}

export async function activateCloudMetaProfile(name: string): Promise<ProfileChange> {
  return request("POST", `${profilePath(name)}/activate`, {});
}
