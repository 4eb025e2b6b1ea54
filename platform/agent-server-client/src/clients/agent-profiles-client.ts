/*
 * Lists, reads, saves, renames, deletes and activates agent profiles over HTTP. Each method sends
 * one request through the inherited `http` and returns its answer unchanged. Names and ids pass
 * through `path`, which escapes them for use in a URL.
 */
import { exposureHeaders, type SecretExposure } from "../http/secret-exposure.ts";
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  AgentProfileActivation,
  AgentProfileAnswer,
  AgentProfileDraft,
  AgentProfileList,
} from "../records/agent-profile.ts";
import type { ProfileChange } from "../records/llm.ts";

export class AgentProfilesClient extends ResourceClient {
  async listAgentProfiles() {
    return this.http.get<AgentProfileList>("/api/agent-profiles");
  }

  async getAgentProfile(name: string, exposure?: SecretExposure) {
    // The exposure travels as a header and never shows in the URL. Left out, it asks for no
    // special treatment of secrets.
    return this.http.get<AgentProfileAnswer>(path`/api/agent-profiles/${name}`, {
      headers: exposureHeaders(exposure),
    });
  }

  /** Replaces the whole record. */
  async saveAgentProfile(name: string, profile: AgentProfileDraft) {
    return this.http.post<ProfileChange>(path`/api/agent-profiles/${name}`, profile);
  }

  async deleteAgentProfile(name: string) {
    return this.http.delete<ProfileChange>(path`/api/agent-profiles/${name}`);
  }

  async renameAgentProfile(name: string, newName: string) {
    // The old name picks the profile in the URL, the new one goes into the body as `new_name`.
    return this.http.post<ProfileChange>(path`/api/agent-profiles/${name}/rename`, {
      new_name: newName,
    });
  }

  /** Goes by the profile's id, not by its name. */
  async activateAgentProfile(id: string) {
    return this.http.post<AgentProfileActivation>(path`/api/agent-profiles/${id}/activate`);
  }
}
