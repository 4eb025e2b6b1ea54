import type { HookConfig } from "./hook.ts";
import type { LlmConfig } from "./llm.ts";
import type { McpConfig } from "./mcp.ts";

export type CondenserSettings = { enabled?: boolean; max_size?: number } & Record<string, unknown>;

export type VerificationSettings = {
  critic_enabled?: boolean;
  critic_mode?: string;
  enable_iterative_refinement?: boolean;
  critic_api_key?: string | null;
  critic_threshold?: number;
  max_refinement_iterations?: number;
  critic_server_url?: string | null;
  critic_model_name?: string | null;
} & Record<string, unknown>;

export type SelectedTool = { name: string; params: Record<string, unknown> };

/** The schema that the server sends along tells of further fields, so they are open. */
export type AgentSettings = {
  schema_version?: number;
  agent_kind?: "velquin" | "acp";
  agent?: string;
  llm?: LlmConfig;
  condenser?: CondenserSettings;
  verification?: VerificationSettings;
  mcp_config?: McpConfig | { mcpServers: McpConfig };
  tools?: SelectedTool[] | null;
  tool_concurrency_limit?: number;
  agent_context?: Record<string, unknown>;
  persona?: string | null;
  active_meta_profile?: string | null;
  enable_classify_and_switch_llm_tool?: boolean;
  acp_server?: string;
  /** Tokens; none stand for the agent's default command. Older records hold one command line. */
  acp_command?: string[] | string | null;
  acp_args?: string[] | null;
  acp_model?: string | null;
  acp_effort?: string | null;
} & Record<string, unknown>;

export type ConversationSettings = {
  schema_version?: number;
  confirmation_mode?: boolean;
  security_analyzer?: "llm" | "pattern" | "policy_rail" | "none" | null;
  max_iterations?: number;
  max_budget_per_run?: number | null;
  default_runtime?: "local" | "worktree" | "docker";
  worktree_base?: "default_branch" | "head" | "ref";
  worktree_base_ref?: string | null;
  worktree_branch_prefix?: string;
  container_memory?: string | null;
  container_cpus?: number | null;
  container_browser?: boolean;
  hook_config?: HookConfig | null;
  tool_module_qualnames?: Record<string, string>;
  agent_definitions?: unknown;
} & Record<string, unknown>;

export type WorkspaceFileDiscovery = {
  excludedPatterns: string[];
  maxFiles: number;
  includeSymlinks: boolean;
};

/** What the page keeps for the user; `null` and absent both mean "never chosen". */
export type AppPreferences = {
  language?: string | null;
  user_consents_to_analytics?: boolean | null;
  enable_sound_notifications?: boolean | null;
  git_user_name?: string | null;
  git_user_email?: string | null;
  title_llm_profile?: string | null;
  disabled_skills?: string[];
  enabled_skills?: string[];
  run_router_at_conversation_start?: boolean;
  /** By directory. */
  workspace_file_discovery?: Record<string, WorkspaceFileDiscovery>;
  home_pinned_automations?: unknown;
  getting_started_checklist_dismissed?: boolean;
  default_profile_migrated?: boolean;
} & Record<string, unknown>;

export type SettingsAnswer = {
  agent_settings: AgentSettings;
  conversation_settings: ConversationSettings;
  llm_api_key_is_set: boolean;
  misc_settings: { app_preferences: AppPreferences };
  agent_settings_schema?: SettingsSchema;
  conversation_settings_schema?: SettingsSchema;
  /** Git provider to its host. */
  provider_tokens_set?: Record<string, string | null>;
};

/** Records merge into what is stored; a null inside `mcp_config` removes what it stands for. */
export type SettingsUpdate = {
  agent_settings_diff?: Record<string, unknown>;
  conversation_settings_diff?: Record<string, unknown>;
  misc_settings_diff?: { app_preferences: AppPreferences };
};

export type SettingsFieldValue = string | number | boolean | null;

export type SettingsField = {
  /** The dotted path of the value in the settings. */
  key: string;
  label: string;
  description: string | null;
  section: string;
  section_label: string;
  value_type: "string" | "integer" | "number" | "boolean" | "array" | "object";
  default: unknown;
  choices: { label: string; value: SettingsFieldValue }[];
  /** "key" asks for a true value, "key=text" for exactly that one. All must hold. */
  depends_on: string[];
  prominence: "critical" | "major" | "minor";
  secret: boolean;
  required: boolean;
};

export type SettingsSection = { key: string; label: string; fields: SettingsField[] };

export type SettingsSchema = { model_name: string; sections: SettingsSection[] };

export type SecretSummary = { name: string; description?: string | null };
export type SecretWrite = { name: string; value: string; description?: string };

export type ExperimentalFeature = {
  key: string;
  label: string;
  description: string;
  enabled: boolean;
};
