import type { LookupSecret, SecretSummary } from "@velquin/agent-server-client";
import { getEffectiveLocalBackend } from "#/api/backend-registry/active-backend-store.ts";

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
