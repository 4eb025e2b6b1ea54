import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";

/** For whoever runs the server, so in one language. */
const HINTS = new Map([
  [
    401,
    "The agent server requires the X-Session-API-Key header. Set WEBUI_SESSION_API_KEY to the same value as the agent server's SESSION_API_KEY or VQ_SESSION_API_KEYS_0.",
  ],
  [
    404,
    "This backend does not expose /api/settings/* schema endpoints. Upgrade to a recent velquin-agent-server release.",
  ],
]);

/** Why there is no form, with what may help. */
export function getSchemaUnavailableMessage(error: unknown, fallback: string): string {
  const hint = HINTS.get(getHttpStatus(error) ?? 0);
  return hint ? `${fallback} ${hint}` : fallback;
}
