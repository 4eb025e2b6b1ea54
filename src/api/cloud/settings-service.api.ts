/*
 * Reads and saves a cloud's settings and asks it for their schemas, for the features it offers and
 * for the accounts a user has linked. Every call goes through one helper, which takes the backend
 * it is given or else the active cloud. What is read is brought into one shape, with both settings
 * blocks present whether the cloud sends them as blocks or as flat fields. What is saved goes out
 * as differences, so a block without changes is left out of the body.
 */
import type {
  AgentSettings,
  AppPreferences,
  ConversationSettings,
  SettingsSchema,
} from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { DEFAULT_SETTINGS, type Settings } from "#/api/settings.ts";
import { compact } from "#/utils/data/compact.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { getActiveCloudBackend } from "./active-cloud-backend.ts";
import { callCloudProxy } from "./proxy.ts";

/** A cloud's settings with the blocks that the settings pages work on. Further fields are the cloud's. */
export type CloudSettings = Partial<Settings> &
  Pick<
    Settings,
    "agent_settings" | "conversation_settings" | "llm_api_key_set" | "search_api_key_set"
  >;

/**
 * The two diffs are sent as blocks under their own names, while the preferences are spread over
 * the top level of the body.
 */
export type CloudSettingsDiff = {
  agent_settings_diff?: Record<string, unknown>;
  conversation_settings_diff?: Record<string, unknown>;
  app_preferences?: AppPreferences;
};

type Fields = Record<string, unknown>;

/**
 * The body alone decides the method: undefined makes it a GET, while an empty object is still sent
 * as a POST. Without a target the active cloud is looked up as the call begins, so a later switch
 * doesn't redirect it.
 */
function request<Answer>(path: string, body?: unknown, target?: ActiveBackend): Promise<Answer> {
  return callCloudProxy({
    ...(target ?? getActiveCloudBackend("Cloud settings call requires a cloud backend.")),
    method: body === undefined ? "GET" : "POST",
    path,
    body,
  });
}

/**
 * An empty record counts as absent. On reading, `{}` therefore gives way to the flat fields, and
 * on saving it isn't sent.
 */
const isFilled = (value: unknown): value is Fields =>
  isRecord(value) && Object.keys(value).length > 0;

/** Clouds that keep no block for the agent have its settings as fields of their own. */
function deriveAgentSettings(flat: Fields): AgentSettings {
  // A filled block is taken whole. Flat fields beside it are not merged in, even where the block
  // lacks them.
  if (isFilled(flat.agent_settings)) return flat.agent_settings;
  const settings = compact<Fields>({
    llm: compact({
      model: ofType("string", flat.llm_model),
      base_url: ofType("string", flat.llm_base_url),
      api_key: ofType("string", flat.llm_api_key),
    }),
    condenser: compact({
      enabled: ofType("boolean", flat.enable_default_condenser),
      max_size: ofType("number", flat.condenser_max_size),
    }),
    agent: ofType("string", flat.agent),
    mcp_config: isFilled(flat.mcp_config) ? flat.mcp_config : undefined,
  });
  // Callers can read from the block without a check, even when no flat field gave anything.
  return settings ?? {};
}

function deriveConversationSettings(flat: Fields): ConversationSettings {
  // The same precedence as for the agent: flat fields count only when the block is missing or
  // empty.
  if (isFilled(flat.conversation_settings)) return flat.conversation_settings;
  const { security_analyzer } = flat;
  const settings = compact<Fields>({
    confirmation_mode: ofType("boolean", flat.confirmation_mode),
    // Null says that the user wants none.
    security_analyzer: security_analyzer === null ? null : ofType("string", security_analyzer),
    max_iterations: ofType("number", flat.max_iterations),
  });
  return settings ?? {};
}

/** Something else that a cloud, or what stands in front of it, answers must not pass for no settings. */
function isSettings(answer: unknown): answer is Partial<Settings> {
  // One known field name is enough, whatever its value, so a cloud that knows just some of the
  // settings passes. `{}` and a page of HTML don't.
  return isRecord(answer) && Object.keys(DEFAULT_SETTINGS).some((field) => field in answer);
}

/** Of the active cloud, unless told otherwise. */
export async function fetchCloudSettings(target?: ActiveBackend): Promise<CloudSettings> {
  const flat = await request<unknown>("/api/v1/settings", undefined, target);
  if (!isSettings(flat)) throw new Error("The cloud answered with something else than settings.");
  // The cloud's own fields come first, so that the derived blocks and flags replace them. A flag
  // that is absent becomes false.
  return {
    ...flat,
    agent_settings: deriveAgentSettings(flat),
    conversation_settings: deriveConversationSettings(flat),
    llm_api_key_set: Boolean(flat.llm_api_key_set),
    search_api_key_set: Boolean(flat.search_api_key_set),
  };
}

export async function saveCloudSettings(
  { agent_settings_diff, conversation_settings_diff, app_preferences }: CloudSettingsDiff,
  target?: ActiveBackend,
): Promise<void> {
  // A null `agent_context` is taken out before sending; with any other value, or none, the diff
  // goes as it came. From `{ agent_context: null, agent: "x" }` only `agent` is sent, and `{
  // agent_context: null }` alone leaves an empty record, so no agent diff is sent at all.
  const { agent_context, ...otherAgentSettings } = agent_settings_diff ?? {};
  const agentSettings = agent_context === null ? otherAgentSettings : agent_settings_diff;
  // The diffs stand after the preferences and would win over fields of the same name. Since this
  // is an object even without changes, the request stays a POST.
  const body = {
    ...app_preferences,
    ...(isFilled(agentSettings) && { agent_settings_diff: agentSettings }),
    ...(isFilled(conversation_settings_diff) && { conversation_settings_diff }),
  };
  await request("/api/v1/settings", body, target);
}

export async function fetchCloudSettingsSchema(): Promise<SettingsSchema> {
  return request("/api/v1/settings/agent-schema");
}

export async function fetchCloudConversationSettingsSchema(): Promise<SettingsSchema> {
  return request("/api/v1/settings/conversation-schema");
}

/** Only an exact true in the cloud's answer switches one on. */
const FEATURE_FLAGS = {
  isJiraEnabled: "enable_jira",
  isJiraDcEnabled: "enable_jira_dc",
  isLinearEnabled: "enable_linear",
  isOrgMcpServersEnabled: "enable_org_mcp_servers",
  isAgentProfilesEnabled: "enable_agent_profiles_page",
  isServiceAccountsEnabled: "enable_service_accounts",
  isOauthV2LoginEnabled: "enable_oauth_v2_login",
  isModelRouterEnabled: "enable_model_router",
  isFactoriesEnabled: "enable_factories",
  isMarketplaceEnabled: "enable_marketplace",
  isUnifiedAgentProfilesEnabled: "enable_unified_agent_profiles",
  isTavrelAppsEnabled: "enable_tavrel_apps",
} as const;
/**
 * Taken from the table, so a row added there also becomes a field of the config below.
 */
export type CloudFeature = keyof typeof FEATURE_FLAGS;

/** What the cloud instance offers. */
export type CloudIntegrationsConfig = Record<CloudFeature, boolean> & {
  /** The git hosts that it is connected to. */
  providersConfigured: string[];
  isSlackEnabled: boolean;
  /** "cloud" or "self_hosted". */
  deploymentMode: string | null;
};

export async function fetchCloudIntegrationsConfig(): Promise<CloudIntegrationsConfig> {
  const config = await request<{
    providers_configured?: string[];
    slack_enabled?: unknown;
    feature_flags?: Fields & { deployment_mode?: string };
  }>("/api/v1/web-client/config");
  // A cloud that sends no flags has all these features off and no deployment mode.
  const flags = config.feature_flags ?? {};
  const features = Object.entries(FEATURE_FLAGS).map(([feature, flag]) => [
    feature,
    flags[flag] === true,
  ]);
  return {
    ...(Object.fromEntries(features) as Record<CloudFeature, boolean>),
    providersConfigured: config.providers_configured ?? [],
    isSlackEnabled: config.slack_enabled === true,
    deploymentMode: flags.deployment_mode ?? null,
  };
}

/** Whether the user has linked a Slack account. */
export async function fetchCloudSlackStatus(): Promise<boolean> {
  const { connected } = await request<{ connected?: unknown }>("/slack/status");
  return connected === true;
}

/** Whether the user has linked a Jira workspace. */
export async function fetchCloudJiraLinkStatus(): Promise<boolean> {
  // The answer's content doesn't matter: success means linked and 404 means not linked. Other
  // failures are passed on, so that an outage doesn't look like a missing link.
  try {
    await request("/integration/jira/workspaces/link");
    return true;
  } catch (error) {
    if (isSdkHttpStatusError(error, 404)) return false;
    throw error;
  }
}
