import {
  type AgentSettings,
  type ConversationSettings,
  type McpServerEntry,
  type McpServerPatch,
  type SettingsAnswer,
  SettingsClient,
  type SettingsSchema,
} from "@velquin/agent-server-client";
import {
  assertNoSubstitute,
  createSubstituteSettings,
  extractAppPreferences,
  normalizeSettingsResponse,
  type Settings,
} from "./settings.ts";
import { compact } from "#/utils/data/compact.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import type { McpConfigPatch } from "#/utils/extensions/mcp-server-patch.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";
import { getRefusalMessage } from "#/utils/errors/api-error-message.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import type { SkillEnablement } from "#/utils/extensions/skill-enablement.ts";
import { getAgentServerClientOptions } from "./agent-server-config.ts";
import { getActiveBackend } from "./backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "./backend-registry/backend.ts";
import { buildCloudMcpConfigPayload, cloudCompatibleMcpConfig } from "./cloud/mcp-config.ts";
import {
  type CloudSettingsDiff,
  fetchCloudConversationSettingsSchema,
  fetchCloudSettings,
  fetchCloudSettingsSchema,
  saveCloudSettings,
} from "./cloud/settings-service.api.ts";
import { assertActiveEnvironment } from "./conversation-service/assert-active-environment.ts";
import { cacheSettings, clearSettingsCache, getKnownSettings } from "./settings-cache.ts";
import { withRetry } from "./with-retry.ts";

/** Only the two differences and the app preferences are stored; all else repeats them. */
export type SettingsSaveInput = Partial<Settings> & {
  agent_settings_diff?: Record<string, unknown>;
  conversation_settings_diff?: Record<string, unknown>;
};

/** What a conversation is started with. Nobody changes the records: they are the cache's own. */
export type ConversationStartSettings = {
  agentSettings: AgentSettings;
  conversationSettings: ConversationSettings;
  secretsEncrypted: true;
  skillEnablement: SkillEnablement;
};

const isCloudBackend = () => getActiveBackend().backend.kind === "cloud";

/** The settings of the active backend, wherever it keeps them. */
export class SettingsService {
  /** An agent server's own answer. Its secrets are masked unless ciphertext is asked for. */
  static async fetchSettingsFromApi(
    exposeSecrets?: "encrypted",
    options = getAgentServerClientOptions(),
  ): Promise<SettingsAnswer> {
    const client = new SettingsClient(options);
    return withRetry(async () => {
      const answer = await client.getSettings({ exposeSecrets });
      // What a proxy may answer in the server's place must not pass for settings without a value.
      if (isRecord(answer) && isRecord(answer.agent_settings)) return answer;
      throw new Error("The agent server answered with something else than settings.");
    });
  }

  /**
   * For showing. When the settings can't be read, defaults stand in for them, and
   * `isSubstituteSettings` tells so. Only a 404 fails: this backend has no settings.
   */
  static async getSettings(active = getActiveBackend()): Promise<Settings> {
    try {
      return await SettingsService.getKnownSettings(active);
    } catch (error) {
      if (isSdkHttpStatusError(error, 404)) throw error;
      const source = active.backend.kind === "cloud" ? "cloud settings" : "settings from API";
      console.warn(`Failed to fetch ${source}, using defaults:`, error);
      return createSubstituteSettings(getRefusalMessage(error));
    }
  }

  /** The same without defaults: fails when there is no answer. */
  static async getKnownSettings(active = getActiveBackend()): Promise<Settings> {
    return readStoredSettings(active, getKnownSettings);
  }

  /** For changing and writing back: asks the backend anew, and fails when there is no answer. */
  static async readSettings(active = getActiveBackend()): Promise<Settings> {
    return readStoredSettings(active, cacheSettings);
  }

  /** Only agent servers are asked for it: a cloud starts conversations by itself. */
  static async getSettingsForConversation(): Promise<ConversationStartSettings> {
    const options = getAgentServerClientOptions();
    const { backend } = getActiveBackend();
    const read = () => SettingsService.fetchSettingsFromApi("encrypted", options);
    const answer = await getKnownSettings(backend, "encrypted", read);
    const { disabled_skills, enabled_skills } = answer.misc_settings?.app_preferences ?? {};
    return {
      agentSettings: answer.agent_settings,
      conversationSettings: answer.conversation_settings,
      secretsEncrypted: true,
      skillEnablement: {
        disabledSkills: disabled_skills ?? [],
        enabledSkills: enabled_skills ?? undefined,
      },
    };
  }

  static async getSettingsSchema(): Promise<SettingsSchema> {
    if (isCloudBackend()) return fetchCloudSettingsSchema();
    return new SettingsClient(getAgentServerClientOptions()).getAgentSchema();
  }

  static async getConversationSettingsSchema(): Promise<SettingsSchema> {
    if (isCloudBackend()) return fetchCloudConversationSettingsSchema();
    return new SettingsClient(getAgentServerClientOptions()).getConversationSchema();
  }

  static async patchMcpConfig(patch: McpConfigPatch): Promise<true> {
    const active = getActiveBackend();
    if (active.backend.kind === "cloud") {
      return saveCloudServers(active, {}, () => buildCloudMcpConfigPayload(patch, active));
    }
    const update = { agent_settings_diff: { mcp_config: patch } };
    return saveLocally((client) => client.updateSettings(update));
  }

  static async patchMcpServer(key: string, patch: McpServerPatch): Promise<true> {
    if (isCloudBackend()) return SettingsService.patchMcpConfig({ [key]: patch });
    return saveLocally((client) => client.patchMcpServer(key, patch));
  }

  static async createMcpServer(key: string, server: McpServerEntry): Promise<true> {
    if (isCloudBackend()) return SettingsService.patchMcpConfig({ [key]: server });
    return saveLocally((client) => client.createMcpServer(key, server));
  }

  static async deleteMcpServer(key: string): Promise<true> {
    if (isCloudBackend()) return SettingsService.patchMcpConfig({ [key]: null });
    return saveLocally((client) => client.deleteMcpServer(key));
  }

  /** Sends nothing when nothing has changed. */
  static async saveSettings(input: SettingsSaveInput): Promise<true> {
    assertNoSubstitute(input);
    const active = getActiveBackend();
    const diff: CloudSettingsDiff | undefined = compact({
      agent_settings_diff: compact(input.agent_settings_diff),
      conversation_settings_diff: compact(input.conversation_settings_diff),
      app_preferences: compact(extractAppPreferences(input)),
    });
    if (!diff) return true;
    if (active.backend.kind === "cloud") {
      const servers = diff.agent_settings_diff?.mcp_config;
      if (servers === undefined) return saveToCloud(active, diff);
      return saveCloudServers(active, diff, () => cloudCompatibleMcpConfig(servers, active));
    }
    const { app_preferences, ...diffs } = diff;
    const misc_settings_diff = app_preferences && { app_preferences };
    return saveLocally((client) => client.updateSettings({ ...diffs, misc_settings_diff }));
  }

  static invalidateCache(): void {
    clearSettingsCache();
  }
}

async function readStoredSettings(
  active: ActiveBackend,
  ask: typeof cacheSettings,
): Promise<Settings> {
  const { backend } = active;
  if (backend.kind === "cloud") {
    return normalizeSettingsResponse(await withRetry(() => fetchCloudSettings(active)));
  }
  const { host, apiKey: sessionApiKey } = backend;
  const options = getAgentServerClientOptions({ host, sessionApiKey });
  const read = () => SettingsService.fetchSettingsFromApi(undefined, options);
  return fromAgentServer(await ask(backend, "redacted", read));
}

function fromAgentServer(answer: SettingsAnswer): Settings {
  const { agent_settings, conversation_settings, llm_api_key_is_set, misc_settings } = answer;
  return normalizeSettingsResponse({
    agent_settings,
    conversation_settings,
    llm_api_key_set: llm_api_key_is_set,
    ...extractAppPreferences(misc_settings?.app_preferences ?? {}),
  });
}

/** Stays with the agent server that is active now, also when it has to try again. */
async function saveLocally(save: (client: SettingsClient) => Promise<unknown>): Promise<true> {
  const client = new SettingsClient(getAgentServerClientOptions());
  await withRetry(() => save(client));
  clearSettingsCache();
  return true;
}

async function saveToCloud(active: ActiveBackend, diff: CloudSettingsDiff): Promise<true> {
  await withRetry(() => saveCloudSettings(diff, active));
  return true;
}

/**
 * A cloud takes its list of MCP servers whole, so each change is made from the list that the previous
 * one has left.
 */
function saveCloudServers(
  active: ActiveBackend,
  diff: CloudSettingsDiff,
  buildServers: () => Promise<unknown>,
): Promise<true> {
  const { backend, orgId } = active;
  return runInTurn(`mcp ${JSON.stringify([backend.id, orgId])}`, async () => {
    const mcp_config = await buildServers();
    assertActiveEnvironment(active);
    const agent_settings_diff = { ...diff.agent_settings_diff, mcp_config };
    return saveToCloud(active, { ...diff, agent_settings_diff });
  });
}
