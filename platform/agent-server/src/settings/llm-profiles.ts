import { ApiError } from "../../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { ModelAccess } from "../models/model-access.ts";
import { isRehearsalModel } from "../agent/rehearsal/rehearsed-reply.ts";
import { openHeaders } from "./extra-headers.ts";
import type { StoredSettings } from "./stored-settings.ts";

export type LlmConfig = StoredSettings["agent_settings"]["llm"];

export function findLlmConfig(settings: StoredSettings, name: string): LlmConfig | null {
  const profile = settings.llm_profiles.find((candidate) => candidate.name === name);
  return profile ? withConnection(settings, profile.config) : null;
}

/** A configuration that names a provider connection has its key and address from there. */
export function withConnection(settings: StoredSettings, config: LlmConfig): LlmConfig {
  const id = config.provider_connection_id;
  if (!id) return config;
  const connection = settings.provider_connections.find((candidate) => candidate.id === id);
  return {
    ...config,
    api_key: connection?.api_key ?? null,
    base_url: connection?.base_url ?? null,
  };
}

const findApiKey = ({ api_key }: LlmConfig, secrets: SecretBox): string | null =>
  secrets.open(api_key ?? "")?.trim() || null;

/** Whether a model answers on this machine, at an address that is known. */
const needsNoKey = (model: string): boolean =>
  isRehearsalModel(model) || model.startsWith("ollama/");

/** Whether the user has to enter no key any more. */
export const isKeySet = (config: LlmConfig, secrets: SecretBox): boolean =>
  needsNoKey(config.model?.trim() ?? "") || findApiKey(config, secrets) !== null;

/**
 * Null for a model that is only rehearsed. Throws an `ApiError` 422 that tells the user what is
 * missing for a request.
 */
export function toModelAccess(
  given: LlmConfig,
  settings: StoredSettings,
  secrets: SecretBox,
): ModelAccess | null {
  const config = withConnection(settings, given);
  const model = config.model?.trim() ?? "";
  if (isRehearsalModel(model)) return null;
  const connection = config.provider_connection_id;
  if (connection && !settings.provider_connections.some(({ id }) => id === connection)) {
    throw new ApiError(
      422,
      `The provider connection "${connection}" no longer exists. Choose another in the LLM profile.`,
    );
  }
  const apiKey = findApiKey(config, secrets);
  const baseUrl = config.base_url?.trim() || null;
  if (!model || (!apiKey && !baseUrl && !needsNoKey(model))) {
    throw new ApiError(
      422,
      `There is no API key for the model "${model}". Enter one in its LLM profile.`,
    );
  }
  return {
    model,
    baseUrl,
    apiKey,
    temperature: config.temperature ?? null,
    topP: config.top_p ?? null,
    stream: config.stream ?? true,
    reasoningEffort: config.reasoning_effort ?? null,
    maxInputTokens: config.max_input_tokens ?? null,
    maxOutputTokens: config.max_output_tokens ?? null,
    timeout: config.timeout ?? null,
    retries: config.num_retries ?? null,
    headers: openHeaders(config.extra_headers, secrets),
    inputPrice: config.input_cost_per_token ?? null,
    outputPrice: config.output_cost_per_token ?? null,
    isBlind: config.disable_vision ?? false,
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
  // Conversations keep the name that they began with.
  const former = Object.entries(settings.former_llm_profile_names);
  settings.former_llm_profile_names = {
    ...Object.fromEntries(former.map(([old, current]) => [old, renamed(current)])),
    [name]: newName,
  };
  delete settings.former_llm_profile_names[newName];
}
