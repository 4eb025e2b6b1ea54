/*
 * Reads and changes a server's settings, MCP entries, secrets and experimental features over the
 * inherited HTTP client. The class keeps no state of its own and each method sends a single
 * request, so the code here asks for no order of calls. Keys and names that become part of an
 * address go through the `path` tag, while new values travel in the body.
 */
import { exposureHeaders, type SecretExposure } from "../http/secret-exposure.ts";
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type { McpServerEntry, McpServerPatch } from "../records/mcp.ts";
import type {
  ExperimentalFeature,
  SecretSummary,
  SecretWrite,
  SettingsAnswer,
  SettingsSchema,
  SettingsUpdate,
} from "../records/settings.ts";

export class SettingsClient extends ResourceClient {
  async getSettings(exposure?: SecretExposure) {
    // The exposure travels as request headers, so the address stays the same whichever one is
    // asked for.
    return this.http.get<SettingsAnswer>("/api/settings", { headers: exposureHeaders(exposure) });
  }

  async updateSettings(update: SettingsUpdate) {
    return this.http.patch<SettingsAnswer>("/api/settings", update);
  }

  async getAgentSchema() {
    return this.http.get<SettingsSchema>("/api/settings/agent-schema");
  }

  async getConversationSchema() {
    return this.http.get<SettingsSchema>("/api/settings/conversation-schema");
  }

  async createMcpServer(key: string, entry: McpServerEntry): Promise<void> {
    return this.http.post(path`/api/settings/mcp/${key}`, entry);
  }

  async patchMcpServer(key: string, patch: McpServerPatch): Promise<void> {
    return this.http.patch(path`/api/settings/mcp/${key}`, patch);
  }

  async deleteMcpServer(key: string): Promise<void> {
    return this.http.delete(path`/api/settings/mcp/${key}`);
  }

  async listSecrets() {
    return this.http.get<{ secrets: SecretSummary[] }>("/api/settings/secrets");
  }

  async getSecret(name: string): Promise<string> {
    // Taken as text, so that a secret that looks like JSON, such as `123`, still arrives as a
    // string.
    return this.http.get(path`/api/settings/secrets/${name}`, { responseType: "text" });
  }

  async upsertSecret(secret: SecretWrite): Promise<void> {
    // No name is in this address, so `secret` itself has to say which one is written.
    return this.http.put("/api/settings/secrets", secret);
  }

  async deleteSecret(name: string): Promise<void> {
    return this.http.delete(path`/api/settings/secrets/${name}`);
  }

  async listExperimentalFeatures() {
    return this.http.get<ExperimentalFeature[]>("/api/settings/experimental");
  }

  async updateExperimentalFeature(key: string, enabled: boolean) {
    return this.http.patch<ExperimentalFeature>(path`/api/settings/experimental/${key}`, {
      enabled,
    });
  }
}
