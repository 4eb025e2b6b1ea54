import type { LlmConfig } from "@velquin/agent-server-client";

export const LLM_AUTH_TYPE_API_KEY = "api_key";
export const LLM_AUTH_TYPE_SUBSCRIPTION = "subscription";
export const OPENAI_SUBSCRIPTION_VENDOR = "openai";

export function resolveLlmAuthType(value: unknown): NonNullable<LlmConfig["auth_type"]> {
  return value === LLM_AUTH_TYPE_SUBSCRIPTION ? LLM_AUTH_TYPE_SUBSCRIPTION : LLM_AUTH_TYPE_API_KEY;
}

/** Whether the user's ChatGPT subscription pays for the model. */
export function isSubscriptionLlmConfig(config: LlmConfig | null | undefined): boolean {
  return resolveLlmAuthType(config?.auth_type) === LLM_AUTH_TYPE_SUBSCRIPTION;
}
