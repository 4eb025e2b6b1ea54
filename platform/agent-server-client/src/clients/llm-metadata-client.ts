import { ResourceClient } from "../http/resource-client.ts";

export class LLMMetadataClient extends ResourceClient {
  async getProviders() {
    const { providers } = await this.http.get<{ providers: string[] }>("/api/llm/providers");
    return providers;
  }

  /** Each as "provider/model". */
  async getModels() {
    const { models } = await this.http.get<{ models: string[] }>("/api/llm/models");
    return models;
  }

  /** Provider to the names of its models, without the provider in front. */
  async getVerifiedModels() {
    const { models } = await this.http.get<{ models: Record<string, string[]> }>(
      "/api/llm/models/verified",
    );
    return models;
  }
}
