import {
  type AgentSettings,
  type ConversationSettings,
  type McpServerEntry,
  type McpServerPatch,
  type SettingsAnswer,
  SettingsClient,
  type SettingsSchema,
} from "@velquin/agent-server-client";
import { getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import type { ActiveBackend, Backend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { defineService } from "#/api/connect.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";
import { withRetry } from "#/api/with-retry.ts";
import { compact } from "#/utils/data/compact.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";
import { getRefusalMessage } from "#/utils/errors/api-error-message.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import type { McpConfigPatch } from "#/utils/extensions/apply-mcp-server-patch.ts";
import type { SkillEnablement } from "#/utils/extensions/skill-enablement.ts";
import {
  addToCloudMcpConfig,
  buildCloudMcpConfigPayload,
  cloudCompatibleMcpConfig,
} from "./cloud-mcp-config.ts";
import { fetchCloudSettings, saveCloudSettings, type SettingsDiff } from "./cloud-settings.ts";
import { cacheSettings, clearSettingsCache, getKnownSettings } from "./settings-cache.ts";
import {
  assertNoSubstitute,
  createSubstituteSettings,
  extractAppPreferences,
  normalizeSettingsResponse,
  type Settings,
} from "./settings.ts";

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

function fromAgentServer(answer: SettingsAnswer): Settings {
  const { agent_settings, conversation_settings, llm_api_key_is_set, misc_settings } = answer;
  return normalizeSettingsResponse({
    agent_settings,
    conversation_settings,
    llm_api_key_set: llm_api_key_is_set,
    ...extractAppPreferences(misc_settings?.app_preferences ?? {}),
  });
}

/** An agent server's own answer. Its secrets are masked unless ciphertext is asked for. */
async function fetchAnswer(backend: Backend, exposeSecrets?: "encrypted"): Promise<SettingsAnswer> {
  const client = new SettingsClient(getAgentServerClientOptions(backend));
  return withRetry(async () => {
    const answer = await client.getSettings({ exposeSecrets });
    // What a proxy may answer in the server's place must not pass for settings without a value.
    if (isRecord(answer) && isRecord(answer.agent_settings)) return answer;
    throw new Error("The agent server answered with something else than settings.");
  });
}

function onAgentServer({ backend }: ActiveBackend) {
  const openClient = () => new SettingsClient(getAgentServerClientOptions(backend));
  const read = () => fetchAnswer(backend);
  async function save(send: (client: SettingsClient) => Promise<unknown>): Promise<true> {
    await withRetry(() => send(openClient()));
    clearSettingsCache();
    return true;
  }
  return {
    /** For showing, without defaults: fails when there is no answer. */
    getKnownSettings: async () =>
      fromAgentServer(await getKnownSettings(backend, "redacted", read)),

    /** For changing and writing back: asks the backend anew, and fails when there is no answer. */
    readSettings: async () => fromAgentServer(await cacheSettings(backend, "redacted", read)),

    getSettingsSchema: () => openClient().getAgentSchema(),
    getConversationSettingsSchema: () => openClient().getConversationSchema(),

    patchMcpConfig: (patch: McpConfigPatch) =>
      save((client) => client.updateSettings({ agent_settings_diff: { mcp_config: patch } })),
    patchMcpServer: (key: string, patch: McpServerPatch) =>
      save((client) => client.patchMcpServer(key, patch)),
    /** Refuses a key that is taken. */
    createMcpServer: (key: string, server: McpServerEntry) =>
      save((client) => client.createMcpServer(key, server)),
    deleteMcpServer: (key: string) => save((client) => client.deleteMcpServer(key)),

    saveDiff: ({ app_preferences, ...diffs }: SettingsDiff) => {
      const misc_settings_diff = app_preferences && { app_preferences };
      return save((client) => client.updateSettings({ ...diffs, misc_settings_diff }));
    },
  };
}

function onCloud(cloud: ActiveBackend): ReturnType<typeof onAgentServer> {
  const { backend, orgId } = cloud;
  const read = async () =>
    normalizeSettingsResponse(await withRetry(() => fetchCloudSettings(cloud)));
  const readSchema = (kind: string) =>
    callCloudProxy<SettingsSchema>({
      ...cloud,
      method: "GET",
      path: `/api/v1/settings/${kind}-schema`,
    });

  async function save(diff: SettingsDiff): Promise<true> {
    await withRetry(() => saveCloudSettings(diff, cloud));
    return true;
  }

  /**
   * A cloud takes its list of MCP servers whole, so each change is made from the list that the previous
   * one has left.
   */
  const saveServers = (diff: SettingsDiff, buildServers: () => Promise<unknown>) =>
    runInTurn(`mcp ${JSON.stringify([backend.id, orgId])}`, async () => {
      const mcp_config = await buildServers();
      assertActiveEnvironment(cloud);
      const agent_settings_diff = { ...diff.agent_settings_diff, mcp_config };
      return save({ ...diff, agent_settings_diff });
    });
  const patchMcpConfig = (patch: McpConfigPatch) =>
    saveServers({}, () => buildCloudMcpConfigPayload(patch, cloud));

  return {
    getKnownSettings: read,
    readSettings: read,
    getSettingsSchema: () => readSchema("agent"),
    getConversationSettingsSchema: () => readSchema("conversation"),
    patchMcpConfig,
    patchMcpServer: (key, patch) => patchMcpConfig({ [key]: patch }),
    createMcpServer: (key, server) =>
      saveServers({}, () => addToCloudMcpConfig(key, server, cloud)),
    deleteMcpServer: (key) => patchMcpConfig({ [key]: null }),

    saveDiff(diff) {
      const servers = diff.agent_settings_diff?.mcp_config;
      if (servers === undefined) return save(diff);
      return saveServers(diff, () => cloudCompatibleMcpConfig(servers, cloud));
    },
  };
}

/** Opened by itself, it stays with this backend when the user has gone to another. */
export function openSettings(active: ActiveBackend) {
  const { backend } = active;
  const { saveDiff, ...calls } = backend.kind === "cloud" ? onCloud(active) : onAgentServer(active);
  /** Only agent servers have it. */
  const fetchSettingsFromApi = (exposeSecrets?: "encrypted") => fetchAnswer(backend, exposeSecrets);
  return {
    ...calls,
    fetchSettingsFromApi,

    /**
     * For showing. When the settings can't be read, defaults stand in for them, and
     * `isSubstituteSettings` tells so. Only a 404 fails: this backend has no settings.
     */
    async getSettings(): Promise<Settings> {
      try {
        return await calls.getKnownSettings();
      } catch (error) {
        if (isSdkHttpStatusError(error, 404)) throw error;
        const source = backend.kind === "cloud" ? "cloud settings" : "settings from API";
        console.warn(`Failed to fetch ${source}, using defaults:`, error);
        return createSubstituteSettings(getRefusalMessage(error));
      }
    },

    /** Only agent servers are asked for it: a cloud starts conversations by itself. */
    async getSettingsForConversation(): Promise<ConversationStartSettings> {
      const read = () => fetchSettingsFromApi("encrypted");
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
    },

    /** Sends nothing when nothing has changed. */
    async saveSettings(input: SettingsSaveInput): Promise<true> {
      assertNoSubstitute(input);
      const diff: SettingsDiff | undefined = compact({
        agent_settings_diff: compact(input.agent_settings_diff),
        conversation_settings_diff: compact(input.conversation_settings_diff),
        app_preferences: compact(extractAppPreferences(input)),
      });
      return diff ? saveDiff(diff) : true;
    },
  };
}

/** The settings of a backend, wherever it keeps them. */
export const SettingsService = Object.assign(defineService(openSettings), {
  invalidateCache: clearSettingsCache,
});
