import {
  type LlmProfile,
  type LlmProfileActivation,
  type LlmProfileList,
  type LlmProfileValidation,
  type ProfileChange,
  ProfilesClient,
  type SaveLlmProfileRequest,
} from "@velquin/agent-server-client";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { isCloudActive } from "./cloud/active-cloud-backend.ts";
import {
  activateCloudProfile,
  deleteCloudProfile,
  fetchCloudProfile,
  fetchCloudProfiles,
  renameCloudProfile,
  saveCloudProfile,
} from "./cloud/profiles-service.api.ts";
import { readProfileList } from "./read-profile-list.ts";

const VALIDATION_TIMEOUT_MS = 30_000;

const openClient = () => new ProfilesClient(getAgentServerClientOptions());

export function isAbortLike(error: unknown): boolean {
  const { name, cause } = Object(error) as { name?: unknown; cause?: unknown };
  const names = [name, (Object(cause) as { name?: unknown }).name];
  return names.includes("AbortError") || names.includes("TimeoutError");
}

/** Whether a validation failed for a reason that says nothing about the profile. */
function leavesProfileUnjudged(error: unknown): boolean {
  // Older servers answer 404.
  const status = getHttpStatus(error) ?? 0;
  return status === 404 || status === 429 || status >= 500 || isAbortLike(error);
}

/** The named LLM configurations of the active backend. */
export const ProfilesService = {
  async listProfiles(): Promise<LlmProfileList> {
    if (isCloudActive()) return fetchCloudProfiles();
    return readProfileList(await openClient().listProfiles(), "profiles");
  },

  /**
   * Whoever saves what this returns asks for "encrypted" secrets: others come without their value. A
   * cloud never gives any.
   */
  async getProfile(name: string, exposeSecrets?: "encrypted"): Promise<LlmProfile> {
    if (isCloudActive()) return fetchCloudProfile(name);
    return openClient().getProfile(name, { exposeSecrets });
  },

  /** Creates the profile, or replaces the one of that name. */
  async saveProfile(name: string, request: SaveLlmProfileRequest): Promise<ProfileChange> {
    return isCloudActive()
      ? saveCloudProfile(name, request)
      : openClient().saveProfile(name, request);
  },

  async deleteProfile(name: string): Promise<ProfileChange> {
    return isCloudActive() ? deleteCloudProfile(name) : openClient().deleteProfile(name);
  },

  async renameProfile(name: string, newName: string): Promise<ProfileChange> {
    return isCloudActive()
      ? renameCloudProfile(name, newName)
      : openClient().renameProfile(name, newName);
  },

  async activateProfile(name: string): Promise<LlmProfileActivation> {
    return isCloudActive() ? activateCloudProfile(name) : openClient().activateProfile(name);
  },

  /** Asks the model for a minimal answer. Null when nothing can be said: then save without it. */
  async validateProfile(
    name: string,
    request: SaveLlmProfileRequest,
  ): Promise<LlmProfileValidation | null> {
    if (isCloudActive()) return null;
    const client = new ProfilesClient(
      getAgentServerClientOptions({ timeout: VALIDATION_TIMEOUT_MS }),
    );
    try {
      return await client.validateProfile(name, request);
    } catch (error) {
      if (leavesProfileUnjudged(error)) return null;
      throw error;
    } finally {
      client.close();
    }
  },
};
