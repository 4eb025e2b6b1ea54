import type {
  AgentSettings,
  ConversationSettings,
  McpConfig,
  SettingsSchema,
  WorkspaceFileDiscovery,
} from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { parseMcpConfig } from "#/utils/extensions/mcp-config.ts";

/**
 * The settings of a backend as screens see them. The two blocks are what the backend stores; fields
 * named after something inside them only repeat it. A cloud may send further fields.
 */
export type Settings = {
  llm_model: string;
  llm_base_url: string;
  agent: string;
  language: string | null;
  llm_api_key: string | null;
  llm_api_key_set: boolean;
  search_api_key_set: boolean;
  confirmation_mode: boolean;
  security_analyzer: string | null;
  max_iterations: number | null;
  remote_runtime_resource_factor: number;
  /** Git provider to its host, for those that the backend can sign in to. */
  provider_tokens_set: Record<string, string | null>;
  enable_default_condenser: boolean;
  condenser_max_size: number;
  enable_sound_notifications: boolean;
  /** Null until the user has been asked. */
  user_consents_to_analytics: boolean | null;
  enable_proactive_conversation_starters: boolean;
  enable_solvability_analysis: boolean;
  run_router_at_conversation_start: boolean;
  search_api_key: string;
  is_new_user: boolean;
  disabled_skills: string[];
  /** Absent until the user has chosen: then the catalogue's own choice applies. */
  enabled_skills?: string[];
  mcp_config: McpConfig;
  max_budget_per_task: number | null;
  email: string;
  email_verified: boolean;
  git_user_name: string;
  git_user_email: string;
  /** The LLM profile that names conversations; null for the default one. */
  title_llm_profile: string | null;
  /** By directory. */
  workspace_file_discovery?: Record<string, WorkspaceFileDiscovery>;
  home_pinned_automations?: string[];
  getting_started_checklist_dismissed?: boolean;
  default_profile_migrated?: boolean;
  agent_settings_schema: SettingsSchema | null;
  agent_settings: AgentSettings;
  conversation_settings_schema: SettingsSchema | null;
  conversation_settings: ConversationSettings;
  /**
   * These are not what the backend says now, since it could not be asked: they are the defaults, or
   * what it said before. See `isSubstituteSettings`.
   */
  is_substitute?: "defaults" | "outdated";
  /** What the backend says the user has to put right first. Else empty. */
  substitute_reason?: string | undefined;
};

/** Nobody changes it. */
export const DEFAULT_SETTINGS: Settings = {
  llm_model: "openai/gpt-5.6-sol",
  llm_base_url: "",
  agent: "VelquinAgent",
  language: "en",
  llm_api_key: null,
  llm_api_key_set: false,
  search_api_key_set: false,
  confirmation_mode: false,
  security_analyzer: "llm",
  max_iterations: null,
  remote_runtime_resource_factor: 1,
  provider_tokens_set: {},
  enable_default_condenser: true,
  condenser_max_size: 240,
  enable_sound_notifications: false,
  user_consents_to_analytics: null,
  enable_proactive_conversation_starters: false,
  enable_solvability_analysis: false,
  run_router_at_conversation_start: false,
  search_api_key: "",
  is_new_user: true,
  disabled_skills: [],
  mcp_config: {},
  max_budget_per_task: null,
  email: "",
  email_verified: true,
  git_user_name: "velquin",
  git_user_email: "agent@velquin.example",
  title_llm_profile: null,
  agent_settings_schema: null,
  agent_settings: {
    schema_version: 8,
    agent_kind: "velquin",
    agent: "VelquinAgent",
    llm: { model: "openai/gpt-5.6-sol" },
    condenser: { enabled: true, max_size: 240 },
    verification: { critic_enabled: false, enable_iterative_refinement: false },
    mcp_config: {},
  },
  conversation_settings_schema: null,
  conversation_settings: { schema_version: 1, confirmation_mode: false, security_analyzer: "llm" },
};

/** What is kept for the user rather than for the agent. Every backend stores these one by one. */
const APP_PREFERENCE_FIELDS = [
  "language",
  "user_consents_to_analytics",
  "enable_sound_notifications",
  "git_user_name",
  "git_user_email",
  "title_llm_profile",
  "disabled_skills",
  "enabled_skills",
  "run_router_at_conversation_start",
  "workspace_file_discovery",
  "home_pinned_automations",
  "getting_started_checklist_dismissed",
  "default_profile_migrated",
] as const satisfies (keyof Settings)[];

type AppPreferenceSettings = Partial<Pick<Settings, (typeof APP_PREFERENCE_FIELDS)[number]>>;

export function extractAppPreferences(fields: object): AppPreferenceSettings {
  const isPreference = new Set<string>(APP_PREFERENCE_FIELDS);
  return Object.fromEntries(Object.entries(fields).filter(([field]) => isPreference.has(field)));
}

/** Completes what a backend has answered. */
export function normalizeSettingsResponse(answer: Partial<Settings>): Settings {
  const defaults = structuredClone(DEFAULT_SETTINGS);
  const agent = { ...defaults.agent_settings, ...answer.agent_settings };
  const conversation = { ...defaults.conversation_settings, ...answer.conversation_settings };
  const { llm, condenser } = agent;
  const { security_analyzer } = conversation;
  return {
    ...defaults,
    ...answer,
    llm_model: ofType("string", llm?.model) || defaults.llm_model,
    llm_base_url: ofType("string", llm?.base_url) ?? defaults.llm_base_url,
    agent: ofType("string", agent.agent) || defaults.agent,
    llm_api_key: answer.llm_api_key ?? null,
    llm_api_key_set: answer.llm_api_key_set ?? false,
    search_api_key_set: Boolean(answer.search_api_key),
    confirmation_mode:
      ofType("boolean", conversation.confirmation_mode) ?? defaults.confirmation_mode,
    // A null is the user's choice too: none.
    security_analyzer:
      security_analyzer === undefined ? defaults.security_analyzer : security_analyzer,
    max_iterations: ofType("number", conversation.max_iterations) ?? defaults.max_iterations,
    provider_tokens_set: answer.provider_tokens_set ?? {},
    enable_default_condenser:
      ofType("boolean", condenser?.enabled) ?? defaults.enable_default_condenser,
    condenser_max_size: ofType("number", condenser?.max_size) ?? defaults.condenser_max_size,
    search_api_key: answer.search_api_key || "",
    enable_sound_notifications:
      answer.enable_sound_notifications ?? defaults.enable_sound_notifications,
    is_new_user: false,
    disabled_skills: answer.disabled_skills ?? [],
    mcp_config: parseMcpConfig(answer.agent_settings?.mcp_config ?? answer.mcp_config),
    email: answer.email || "",
    git_user_name: answer.git_user_name || defaults.git_user_name,
    git_user_email: answer.git_user_email || defaults.git_user_email,
    agent_settings_schema: answer.agent_settings_schema ?? null,
    agent_settings: agent,
    conversation_settings_schema: answer.conversation_settings_schema ?? null,
    // Its own word for none: a field without a value shows the default.
    conversation_settings: { ...conversation, security_analyzer: security_analyzer ?? "none" },
  };
}

/**
 * What is shown when the backend's settings could not be read. Screens go on with it, but a change to
 * it must never be written back: that would put defaults in place of what the user has.
 */
export function createSubstituteSettings(substitute_reason = ""): Settings {
  return { ...normalizeSettingsResponse({}), is_substitute: "defaults", substitute_reason };
}

export function isSubstituteSettings(settings: Partial<Settings> | undefined): boolean {
  return settings?.is_substitute !== undefined;
}

/** Refuses to go on from a substitute, with a sentence for the user. */
export function assertNoSubstitute(settings: Partial<Settings> | undefined): void {
  if (!isSubstituteSettings(settings)) return;
  throw new Error(settings?.substitute_reason || i18n.t(I18nKey.SETTINGS$FETCH_ERROR));
}
