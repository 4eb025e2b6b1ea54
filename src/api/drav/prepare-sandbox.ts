import {
  BashClient,
  ConversationClient,
  ConversationSortOrder,
  ExecutionStatus,
  type SelectedTool,
  SettingsClient,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { getTelemetryConsent } from "#/services/telemetry/telemetry-consent.ts";
import { waitForDravAgentServer } from "./connect-session.ts";
import ensureSecretKeyScript from "./ensure-secret-key.py?raw";

const SETUP_TIMEOUT_MS = 30_000;
/** The server still answers for a second. */
const RESTART_GRACE_MS = 2000;

const SANDBOX_TOOLS: SelectedTool[] = [
  // The default one doesn't work in a sandbox.
  { name: "terminal", params: { terminal_type: "subprocess" } },
  { name: "file_editor", params: {} },
  { name: "task_tracker", params: {} },
  { name: "browser_tool_set", params: {} },
];

type ClientOptions = ReturnType<typeof getAgentServerClientOptions>;

async function isAgentAtWork(options: ClientOptions): Promise<boolean> {
  const { items } = await new ConversationClient(options).searchConversations({
    limit: 100,
    sort_order: ConversationSortOrder.UPDATED_AT_DESC,
  });
  return items.some((one) => one.execution_status === ExecutionStatus.RUNNING);
}

/** Without a key the server can't keep what it encrypts. True when it restarts to read its new one. */
async function ensureSecretKey(options: ClientOptions): Promise<boolean> {
  const { stdout } = await new BashClient(options).executeCommand({
    command: `python3 - <<'END_OF_SCRIPT'\n${ensureSecretKeyScript}\nEND_OF_SCRIPT`,
    timeout: SETUP_TIMEOUT_MS / 1000,
  });
  return stdout?.trim() === "restarting";
}

/** Gets a session's agent server ready for its first conversation. What doesn't succeed shows there. */
export async function prepareDravSandbox(host: string, sessionId: string): Promise<void> {
  const options = getAgentServerClientOptions({
    host,
    sessionApiKey: "",
    timeout: SETUP_TIMEOUT_MS,
  });
  try {
    // A restart would end the agent's work, so the key waits for the next time.
    if (!(await isAgentAtWork(options)) && (await ensureSecretKey(options))) {
      await new Promise((resolve) => setTimeout(resolve, RESTART_GRACE_MS));
      await waitForDravAgentServer(host, sessionId);
    }
    const settings = new SettingsClient(options);
    const { agent_settings, misc_settings } = await settings.getSettings();
    if (!agent_settings?.tools) {
      await settings.updateSettings({ agent_settings_diff: { tools: SANDBOX_TOOLS } });
    }
    const consent = getTelemetryConsent();
    const hasAnswer =
      typeof misc_settings?.app_preferences?.user_consents_to_analytics === "boolean";
    // Each session is a backend of its own, and would ask the user again.
    if (consent !== "pending" && !hasAnswer) {
      const app_preferences = { user_consents_to_analytics: consent === "granted" };
      await settings.updateSettings({ misc_settings_diff: { app_preferences } });
    }
  } catch (error) {
    console.warn("Could not prepare the DigitalOcean sandbox", error);
  }
}
