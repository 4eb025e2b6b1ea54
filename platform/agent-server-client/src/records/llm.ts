/** The settings schema's section "llm" tells of further fields, so they are open. */
export type LlmConfig = {
  model?: string;
  /** Masked, ciphertext or null when it comes from the server. */
  api_key?: string | null;
  base_url?: string | null;
  auth_type?: "api_key" | "subscription";
  subscription_vendor?: "openai" | null;
  provider_connection_id?: string | null;
  stream?: boolean;
  usage_id?: string;
  temperature?: number | null;
  top_p?: number | null;
} & Record<string, unknown>;

export type LlmProfileSummary = {
  name: string;
  model: string;
  base_url: string | null;
  api_key_set: boolean;
};

export type LlmProfileList = { profiles: LlmProfileSummary[]; active_profile: string | null };

export type LlmProfile = { name: string; config: LlmConfig; api_key_set: boolean };

export type SaveLlmProfileRequest = { llm: LlmConfig; include_secrets: boolean };

/** What changes to a stored profile of any kind are answered with. */
export type ProfileChange = { name: string; message: string };

export type LlmProfileActivation = ProfileChange & { llm_applied: boolean };

export type LlmProfileValidation =
  { valid: true } | { valid: false; error: { type: string; message: string } };

/** A key that several LLM profiles share. */
export type ProviderConnection = {
  id: string;
  display_name: string;
  provider: string;
  base_url: string | null;
  api_key_set: boolean;
};

export type CreateProviderConnectionRequest = {
  display_name: string;
  provider: string;
  api_key: string;
  base_url: string | null;
};

export type SubscriptionStatus = {
  connected: boolean;
  account_email: string | null;
  expires_at: string | null;
};

export type SubscriptionChallenge = {
  device_code: string;
  user_code: string;
  verification_uri: string;
  verification_uri_complete?: string;
  interval?: number;
  expires_in: number;
};

export type LlmBalance = {
  provider: string;
  limit: number | null;
  limit_remaining: number | null;
  usage: number;
  is_free_tier: boolean;
};
