import type { LookupSecret, SecretSummary } from "@velquin/agent-server-client";
import { getEffectiveLocalBackend } from "#/api/backend-registry/active-backend-store.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displayWarningToast } from "#/utils/toasts.tsx";

/** A start goes on without secrets that can't be read. The agent will miss them, so the user is told. */
export async function readSecretsForStart(): Promise<SecretSummary[]> {
  try {
    return await SecretsService.getSecretsOrThrow();
  } catch {
    const missing = i18n.t(I18nKey.SETTINGS$NAV_SECRETS);
    displayWarningToast(`${i18n.t(I18nKey.COMMON$FAILED_TO_LOAD)}: ${missing}`);
    return [];
  }
}

/**
 * Tells the active agent server where to look up the user's secrets when it needs them. The page
 * itself never has a value in its hands. Nothing when there are none.
 */
export function buildCustomSecrets(
  secrets: SecretSummary[] | null | undefined,
): Record<string, LookupSecret> | undefined {
  if (!secrets?.length) return undefined;
  const key = getEffectiveLocalBackend()?.apiKey;
  const headers = key ? { "X-Session-API-Key": key } : undefined;
  const lookups = secrets.map(({ name, description }): [string, LookupSecret] => [
    name,
    {
      kind: "LookupSecret",
      url: `/api/settings/secrets/${encodeURIComponent(name)}`,
      description: description ?? "",
      ...(headers && { headers }),
    },
  ]);
  return Object.fromEntries(lookups);
}
