/*
 * Reads and writes a cloud's settings through the cloud proxy, with GET and POST on one path. A
 * read first checks that the answer looks like settings, then adds the agent and conversation
 * blocks, taken from the answer when filled and otherwise built from its flat fields. A save goes
 * the other way and sends only the differences that hold something, next to the app preferences.
 * Nothing is cached or retried here, and failures reach the caller.
 */
import type {
  AgentSettings,
  AppPreferences,
  ConversationSettings,
} from "@velquin/agent-server-client";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { compact } from "#/utils/data/compact.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { DEFAULT_SETTINGS, type Settings } from "./settings.ts";

/** A cloud's settings with the blocks that the settings pages work on. Further fields are the cloud's. */
export type CloudSettings = Partial<Settings> &
  Pick<
    Settings,
    "agent_settings" | "conversation_settings" | "llm_api_key_set" | "search_api_key_set"
  >;

/** What a save sends; the rest stays. */
export type SettingsDiff = {
  agent_settings_diff?: Record<string, unknown>;
  conversation_settings_diff?: Record<string, unknown>;
  /**
   * A cloud gets these at the top level of the body, an agent server inside misc_settings_diff.
   */
  app_preferences?: AppPreferences;
};

type Fields = Record<string, unknown>;

const PATH = "/api/v1/settings";

/**
 * An empty object counts as absent, both for a block that is read and for a difference that is to
 * be sent.
 */
const isFilled = (value: unknown): value is Fields =>
  isRecord(value) && Object.keys(value).length > 0;

/** Clouds that keep no block for the agent have its settings as fields of their own. */
function deriveAgentSettings(flat: Fields): AgentSettings {
  if (isFilled(flat.agent_settings)) return flat.agent_settings;
  // A field that is missing or of another type becomes undefined and is left out, so llm_model "m"
  // with agent null gives just { llm: { model: "m" } }.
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
  return settings ?? {};
}

function deriveConversationSettings(flat: Fields): ConversationSettings {
  if (isFilled(flat.conversation_settings)) return flat.conversation_settings;
  const { security_analyzer } = flat;
  // Null is handled before ofType, which would turn it into undefined; the field would then be
  // missing, and normalizeSettingsResponse would fill in its default "llm".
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
  // One known field is enough, even if its value is null. Fields without an entry in
  // DEFAULT_SETTINGS, such as enabled_skills, don't count, and an empty object fails.
  return isRecord(answer) && Object.keys(DEFAULT_SETTINGS).some((field) => field in answer);
}

export async function fetchCloudSettings(cloud: ActiveBackend): Promise<CloudSettings> {
  const flat = await callCloudProxy({ ...cloud, method: "GET", path: PATH });
  if (!isSettings(flat)) throw new Error("The cloud answered with something else than settings.");
  // The answer is spread first so that the derived blocks replace its own, which may be empty or
  // missing.
  return {
    ...flat,
    agent_settings: deriveAgentSettings(flat),
    conversation_settings: deriveConversationSettings(flat),
    llm_api_key_set: Boolean(flat.llm_api_key_set),
    search_api_key_set: Boolean(flat.search_api_key_set),
  };
}

export async function saveCloudSettings(
  { agent_settings_diff, conversation_settings_diff, app_preferences }: SettingsDiff,
  cloud: ActiveBackend,
): Promise<void> {
  const { agent_context, ...otherAgentSettings } = agent_settings_diff ?? {};
  // Only a null agent_context is taken out; with another value, or without the field, the
  // difference goes out unchanged.
  const agentSettings = agent_context === null ? otherAgentSettings : agent_settings_diff;
  const body = {
    ...app_preferences,
    ...(isFilled(agentSettings) && { agent_settings_diff: agentSettings }),
    ...(isFilled(conversation_settings_diff) && { conversation_settings_diff }),
  };
  await callCloudProxy({ ...cloud, method: "POST", path: PATH, body });
}
