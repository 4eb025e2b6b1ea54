import type { LlmConfig } from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect } from "#/api/connect.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { translateMessage } from "#/i18n/translate-message.ts";

/** Tries out what is to be saved as a profile. Fails with the server's words when no model answers. */
export async function assertLlmAnswers(
  environment: ActiveBackend,
  name: string,
  llm: LlmConfig,
): Promise<void> {
  const request = { llm, include_secrets: true };
  const verdict = await connect(environment, ProfilesService).validateProfile(name, request);
  if (verdict?.valid !== false) return;
  const words = translateMessage(verdict.error.message);
  const refusal = new Error(words || i18n.t(I18nKey.ERROR$GENERIC));
  // As an answer: else a provider that speaks of its network would pass for a lost backend.
  throw Object.assign(refusal, { response: { message: words } });
}
