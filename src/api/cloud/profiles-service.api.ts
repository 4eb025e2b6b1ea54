/*
 * Manages LLM profiles on the active cloud: those of the selected organisation, or the user's own
 * when none is selected. The choice is made in request, for each call, and the exported functions
 * add the profile's name and the action. The two routes answer in different shapes, which
 * fetchCloudProfile and activateCloudProfile level out, so callers needn't know which one was
 * used.
 */
import type {
  LlmConfig,
  LlmProfile,
  LlmProfileActivation,
  LlmProfileList,
  ProfileChange,
  SaveLlmProfileRequest,
} from "@velquin/agent-server-client";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { callCloudProxy } from "./proxy.ts";

/** API keys from before they were bound to an organisation reach the user's own profiles only. */
const SETTINGS_PROFILES_PATH = "/api/v1/settings/profiles";

function request<Answer>(method: string, subPath: string, body?: unknown): Promise<Answer> {
  const target = getActiveCloudBackend("Cloud profiles call requires a cloud backend.");
  const base = target.orgId
    ? `/api/organizations/${encodePathSegment(target.orgId)}/profiles`
    : SETTINGS_PROFILES_PATH;
  return callCloudProxy({ ...target, method, path: base + subPath, body });
}

const profilePath = (name: string) => `/${encodePathSegment(name)}`;

export async function fetchCloudProfiles(): Promise<LlmProfileList> {
  return request("GET", "");
}

/** Never with a secret in it. */
export async function fetchCloudProfile(name: string): Promise<LlmProfile> {
  // An organisation's profile has its configuration in "llm", a user's own in "config".
  const profile = await request<{
    name: string;
    config?: LlmConfig;
    llm?: LlmConfig;
    api_key_set?: boolean;
  }>("GET", profilePath(name));
  // Only these fields are passed on, whatever else the answer holds. Without config and llm the
  // configuration is an empty object, and a missing api_key_set counts as false.
  return {
    name: profile.name,
    config: profile.config ?? profile.llm ?? {},
    api_key_set: profile.api_key_set ?? false,
  };
}

export async function saveCloudProfile(
  name: string,
  profile: SaveLlmProfileRequest,
): Promise<ProfileChange> {
  return request("POST", profilePath(name), profile);
}

export async function deleteCloudProfile(name: string): Promise<ProfileChange> {
  return request("DELETE", profilePath(name));
}

export async function renameCloudProfile(name: string, newName: string): Promise<ProfileChange> {
  // The old name is encoded for the path; the new one goes into the JSON body as it is.
  return request("POST", `${profilePath(name)}/rename`, { new_name: newName });
}

export async function activateCloudProfile(name: string): Promise<LlmProfileActivation> {
  const { llm, model, ...change } = await request<
    ProfileChange & { llm?: LlmConfig | null; model?: string | null }
  >("POST", `${profilePath(name)}/activate`, {});
  // The loose comparison catches undefined as well as null. So { model: null } without an llm
  // gives false, while a model's name, or an llm object where the model is absent, gives true.
  return { name: change.name, message: change.message, llm_applied: (model ?? llm) != null };
}
