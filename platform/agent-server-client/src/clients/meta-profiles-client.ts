/*
 * Lists, reads, saves, deletes and activates meta profiles, with one request for each call.
 * Saving, deleting and activating answer with a `ProfileChange`, the type that the LLM profiles
 * use too, and not with the profile itself.
 */
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type { ProfileChange } from "../records/llm.ts";
import type { MetaProfile, MetaProfileConfig, MetaProfileList } from "../records/model-routing.ts";

export class MetaProfilesClient extends ResourceClient {
  async listMetaProfiles() {
    return this.http.get<MetaProfileList>("/api/meta-profiles");
  }

  async getMetaProfile(name: string) {
    return this.http.get<MetaProfile>(path`/api/meta-profiles/${name}`);
  }

  async saveMetaProfile(name: string, config: MetaProfileConfig) {
    // The name goes only into the URL; the config is the body, unchanged.
    return this.http.post<ProfileChange>(path`/api/meta-profiles/${name}`, config);
  }

  async deleteMetaProfile(name: string) {
    return this.http.delete<ProfileChange>(path`/api/meta-profiles/${name}`);
  }

  async activateMetaProfile(name: string) {
    return this.http.post<ProfileChange>(path`/api/meta-profiles/${name}/activate`);
  }
}
