import { setTimeout as pause } from "node:timers/promises";
import { requestFailureOf } from "./errors.ts";
import type { LauncherConfig } from "./launcher-config.ts";
import { c, logService } from "./launcher-log.ts";
import { getAgentServerBaseUrl } from "./service-routes.ts";

/** The name under which agents find the key of the automation API. */
export const AUTOMATION_API_KEY_NAME = "VELQUIN_AUTOMATION_API_KEY";

const log = (message: string, color: string) => logService("secrets", message, color);

/**
 * Stores the session key among the agent server's secrets, so that agents can call the automation
 * API. Whether it worked is reported, never thrown: the stack runs without it.
 */
export async function seedAutomationSecret(
  config: Pick<LauncherConfig, "agentServerPort" | "sessionApiKey">,
  { maxRetries = 5, retryDelayMs = 2000, timeoutMs = 10_000 } = {},
): Promise<boolean> {
  const { sessionApiKey } = config;
  // A server that refuses a request may quote it.
  const withoutKey = (text: string) =>
    sessionApiKey ? text.replaceAll(sessionApiKey, "**********") : text;
  const put = () =>
    fetch(`${getAgentServerBaseUrl(config)}/api/settings/secrets`, {
      method: "PUT",
      headers: {
        "Content-Type": "application/json",
        ...(sessionApiKey && { "X-Session-API-Key": sessionApiKey }),
      },
      body: JSON.stringify({
        name: AUTOMATION_API_KEY_NAME,
        value: sessionApiKey,
        description: "API key for authenticating with the automation backend",
      }),
      signal: AbortSignal.timeout(timeoutMs),
    });

  log(`Seeding ${AUTOMATION_API_KEY_NAME} into agent-server...`, c.dim);
  let lastError = "";
  for (let attempt = 1; attempt <= maxRetries; attempt += 1) {
    let failure: string;
    try {
      const answer = await put();
      if (answer.ok) {
        log(`${AUTOMATION_API_KEY_NAME} seeded successfully`, c.green);
        return true;
      }
      const body = withoutKey(await answer.text());
      if (answer.status === 401 || answer.status === 403) {
        log(`Warning: Failed to seed secret (${answer.status}): ${body}`, c.yellow);
        return false;
      }
      lastError = `HTTP ${answer.status}: ${body}`;
      failure = ` after ${answer.status}...`;
    } catch (error) {
      lastError = requestFailureOf(error);
      failure = `: ${lastError}`;
    }
    if (attempt < maxRetries) {
      log(`Retry ${attempt}/${maxRetries}${failure}`, c.dim);
      await pause(retryDelayMs);
    }
  }
  log(`Warning: Failed to seed secret after ${maxRetries} attempts: ${lastError}`, c.yellow);
  return false;
}
