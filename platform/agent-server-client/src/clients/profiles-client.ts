/*
 * Keeps LLM profiles by name: listing, reading, saving, renaming, deleting, activating and
 * checking them. Saving and validating take the same request, so a caller can try a profile with
 * the very values it is about to save.
 */
import { exposureHeaders, type SecretExposure } from "../http/secret-exposure.ts";
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  LlmProfile,
  LlmProfileActivation,
  LlmProfileList,
  LlmProfileValidation,
  ProfileChange,
  SaveLlmProfileRequest,
} from "../records/llm.ts";

/** LLM profiles. */
export class ProfilesClient extends ResourceClient {
  async listProfiles() {
    return this.http.get<LlmProfileList>("/api/profiles");
  }

  /**
   * The exposure becomes the header `x-expose-secrets`: "encrypted" is sent as that value, and
   * without an exposure the header is absent.
   */
  async getProfile(name: string, exposure?: SecretExposure) {
    return this.http.get<LlmProfile>(path`/api/profiles/${name}`, {
      headers: exposureHeaders(exposure),
    });
  }

  async saveProfile(name: string, request: SaveLlmProfileRequest) {
    return this.http.post<ProfileChange>(path`/api/profiles/${name}`, request);
  }

  async deleteProfile(name: string) {
    return this.http.delete<ProfileChange>(path`/api/profiles/${name}`);
  }

  async renameProfile(name: string, newName: string) {
    // The URL needs the current name; the new one is only in the body.
    return this.http.post<ProfileChange>(path`/api/profiles/${name}/rename`, { new_name: newName });
  }

  /** Copies the profile into the settings. */
  async activateProfile(name: string) {
    return this.http.post<LlmProfileActivation>(path`/api/profiles/${name}/activate`);
  }

  /** Asks the model for a minimal completion; nothing is saved. */
  async validateProfile(name: string, request: SaveLlmProfileRequest) {
    return this.http.post<LlmProfileValidation>(path`/api/profiles/${name}/validate`, request);
  }
}
