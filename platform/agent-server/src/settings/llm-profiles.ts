import type { ModelAccess } from "../agent/agent-session.ts";
import type { SecretBox } from "./secret-box.ts";
import type { StoredSettings } from "./stored-settings.ts";

/** No model at all: the agent follows instructions that stand in the user's messages. */
export const rehearsalModel = "rehearsal";

export type LlmConfig = StoredSettings["agent_settings"]["llm"];

export function findLlmConfig(settings: StoredSettings, name: string): LlmConfig | null {
  const profile = settings.llm_profiles.find((candidate) => candidate.name === name);
  return profile ? withConnection(settings, profile.config) : null;
}

/** A configuration that names a provider connection has its key and address from there. */
export function withConnection(settings: StoredSettings, config: LlmConfig): LlmConfig {
  const connection = settings.provider_connections.find(
    ({ id }) => id === config.provider_connection_id,
  );
  if (!connection) return config;
  return { ...config, api_key: connection.api_key, base_url: connection.base_url };
}

export const findApiKey = ({ api_key }: LlmConfig, secrets: SecretBox): string | null =>
  secrets.open(api_key ?? "")?.trim() || null;

/** Null when no request could be made: without a key there must at least be an own address. */
export function toModelAccess(config: LlmConfig, secrets: SecretBox): ModelAccess | null {
  const apiKey = findApiKey(config, secrets);
  const baseUrl = config.base_url?.trim() || null;
  const model = config.model?.trim();
  if (!model || model === rehearsalModel || (!apiKey && !baseUrl)) return null;
  return {
    model,
    baseUrl,
    apiKey,
    temperature: config.temperature ?? null,
    topP: config.top_p ?? null,
    stream: config.stream ?? true,
  };
}

/** Whatever names the profile follows it, or agents would go on with another model unnoticed. */
export function renameLlmReferences(settings: StoredSettings, name: string, newName: string) {
  const renamed = (reference: string) => (reference === name ? newName : reference);
  for (const profile of settings.agent_profiles) {
    if (profile.agent_kind !== "velquin") continue;
    profile.llm_profile_ref = renamed(profile.llm_profile_ref);
    const available = profile.available_llm_profile_refs;
    if (available !== "all") profile.available_llm_profile_refs = available.map(renamed);
  }
  for (const { config } of settings.meta_profiles) {
    config.classifier_model = renamed(config.classifier_model);
  }
  const preferences = settings.app_preferences;
  if (preferences.title_llm_profile === name) preferences.title_llm_profile = newName;
}
