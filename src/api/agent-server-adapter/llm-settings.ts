/*
 * Prepares a model configuration for an agent server and checks beforehand that it can be paid
 * for. Both functions ask `isSubscriptionLlmConfig` which way of signing in applies, so they can't
 * disagree about it.
 */
import type { AgentSettings, LlmConfig } from "@velquin/agent-server-client";
import { LLMSubscriptionService } from "#/api/llm-subscription-service.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import {
  isSubscriptionLlmConfig,
  LLM_AUTH_TYPE_SUBSCRIPTION,
  OPENAI_SUBSCRIPTION_VENDOR,
} from "#/utils/profiles/llm-auth-type.ts";

const SUBSCRIPTION_LOGIN_REQUIRED_ERROR =
  "Connect your ChatGPT subscription before starting a conversation with this LLM profile.";

/**
 * Text of nothing but spaces becomes undefined, which lets `dropUndefined` remove the field.
 */
function trimText(value: string | null | undefined): string | undefined {
  return value?.trim() || undefined;
}

/** A stored configuration without blank fields and without the way of signing in that isn't used. */
export function buildNormalizedLlmSettings(config: LlmConfig | null | undefined): LlmConfig {
  const isSubscription = isSubscriptionLlmConfig(config);
  // The fields after the spread must stay after it, since they override the stored ones, and an
  // undefined there is what removes a stale key or vendor. The clone keeps nested values from
  // being shared with the caller's configuration; a null one simply adds nothing.
  return dropUndefined<LlmConfig>({
    ...structuredClone(config),
    model: trimText(config?.model) ? config?.model : DEFAULT_SETTINGS.llm_model,
    base_url: trimText(config?.base_url),
    api_key: isSubscription ? undefined : trimText(config?.api_key),
    auth_type: isSubscription ? LLM_AUTH_TYPE_SUBSCRIPTION : undefined,
    subscription_vendor: isSubscription ? OPENAI_SUBSCRIPTION_VENDOR : undefined,
  });
}

/** To be called before a conversation is created: afterwards only the agent would notice. */
export async function assertSubscriptionAuthReady({
  llm,
}: Pick<AgentSettings, "llm">): Promise<void> {
  // Other configurations return before any request, so a failing status call can't hold them up.
  if (!isSubscriptionLlmConfig(llm)) return;
  const { connected } = await LLMSubscriptionService.getOpenAIStatus();
  if (!connected) throw new Error(SUBSCRIPTION_LOGIN_REQUIRED_ERROR);
}
