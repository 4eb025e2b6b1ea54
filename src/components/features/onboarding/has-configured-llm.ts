import type { Settings } from "#/api/settings/settings.ts";
import { isSubscriptionLlmConfig } from "#/utils/profiles/llm-auth-type.ts";

/** Whether the settings name a language model and a way to sign in to it. */
export function hasConfiguredLlm(
  settings: Pick<Settings, "agent_settings" | "llm_api_key_set"> | undefined,
): boolean {
  const llm = settings?.agent_settings.llm;
  if (!llm?.model?.trim()) return false;
  return settings?.llm_api_key_set === true || isSubscriptionLlmConfig(llm);
}
