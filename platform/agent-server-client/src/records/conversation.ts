/*
 * Describes the conversation records that the server sends and the requests that start a
 * conversation or its planner. A start request names a stored agent profile by id, while a
 * planning request carries the whole agent and fixes most switches to one literal value. Both
 * share the workspace, policy, secret and message types, and what comes back is typed as
 * `ConversationInfo`, alone or in pages. Nearly all of it vanishes when compiled, but the two
 * constant objects exist at run time, so the module must be re-exported with its values and not as
 * types only.
 */
import type { ContentPart } from "./event.ts";
import type { HookConfig } from "./hook.ts";
import type { Page } from "./page.ts";

/**
 * `as const` keeps each value as a literal, so the type of the same name below becomes the union
 * "idle" | "running" and so on. Without it that type would be plain `string`, and a misspelt
 * status would compile. A status added here joins the type by itself.
 */
export const ExecutionStatus = {
  IDLE: "idle",
  RUNNING: "running",
  PAUSED: "paused",
  WAITING_FOR_CONFIRMATION: "waiting_for_confirmation",
  FINISHED: "finished",
  ERROR: "error",
  STUCK: "stuck",
  DELETING: "deleting",
} as const;
export type ExecutionStatus = (typeof ExecutionStatus)[keyof typeof ExecutionStatus];

/**
 * Written in capitals, unlike the execution statuses: "PAUSED" here and "paused" there are
 * different strings about different things.
 */
export type SandboxStatus = "RUNNING" | "STARTING" | "PAUSED" | "ERROR" | "MISSING";

export type TokenUsage = {
  prompt_tokens: number;
  completion_tokens: number;
  cache_read_tokens: number;
  cache_write_tokens: number;
  context_window: number;
  per_turn_token: number;
};

export type UsageMetrics = {
  model_name: string;
  accumulated_cost: number;
  max_budget_per_task: number | null;
  accumulated_token_usage?: TokenUsage;
};

export type ConversationStats = { usage_to_metrics: Record<string, UsageMetrics> };

export type LocalWorkspace = { kind: "LocalWorkspace"; working_dir: string };
export type DockerExecutionWorkspace = { kind: "DockerExecutionWorkspace"; working_dir: string };

/** A title that is still being written is waited for until the deadline. */
export type TitleGeneration = { status: string; deadline_at: string; title?: string | null };

export type ConversationInfo = {
  id: string;
  title: string | null;
  title_generation?: TitleGeneration | null;
  created_at: string;
  updated_at: string;
  execution_status: ExecutionStatus;
  sandbox_status: SandboxStatus | null;
  runtime_info?: { runtime_status: string; can_resume: boolean };
  /**
   * `kind` doesn't narrow this object, since it is one shape and not a union: `acp_server` and
   * `acp_model` stay optional even after a check for "ACPAgent".
   */
  agent: {
    kind: "Agent" | "ACPAgent";
    llm: { model: string };
    acp_server?: string;
    acp_model?: string;
    mcp_config: Record<string, unknown>;
  };
  workspace: { working_dir: string };
  tags: Record<string, string>;
  /**
   * The same figures as an entry of `stats`, without the model's name. Both fields are optional,
   * so a reader has to cope with either one missing.
   */
  metrics?: Omit<UsageMetrics, "model_name">;
  stats?: ConversationStats;
  max_budget_per_run: number | null;
  /** What its agent asks the user before it does it. Older servers don't tell. */
  confirmation_policy?: ConfirmationPolicy;
  parent_conversation_id: string | null;
  sub_conversation_ids: string[];
  /**
   * `AppConversation` takes its type from this field, so a change here changes that record too. In
   * a profile, null `secret_refs` stands for all secrets and an empty list for none, so the two
   * must not be merged.
   */
  launched_agent_profile: {
    agent_profile_id: string;
    revision: number;
    secret_refs: string[] | null;
  } | null;
  secret_registry: { secret_sources: Record<string, unknown> };
  current_model_id?: string;
  current_model_name?: string;
  available_models?: { model_id: string; name: string; description?: string }[];
  current_effort?: string;
  available_efforts?: { value: string; name: string }[];
  leaf_event_id?: string;
};

/** A conversation whose files can't be read whole. */
export type BrokenConversation = ConversationInfo & { reason: "metadata" | "state" };

/**
 * Broken conversations have a list of their own, which may be absent. They also fit
 * `ConversationInfo`, so code that joins the lists compiles but loses sight of `reason`.
 */
export type ConversationPage = Page<ConversationInfo> & { broken_items?: BrokenConversation[] };

export const ConversationSortOrder = { UPDATED_AT_DESC: "UPDATED_AT_DESC" } as const;
export type ConversationSortOrder =
  (typeof ConversationSortOrder)[keyof typeof ConversationSortOrder];

/** What everybody may read of a shared conversation. */
export type SharedConversation = {
  title: string | null;
  selected_branch: string | null;
  selected_repository: string | null;
  llm_model: string | null;
  created_by_user_id: string | null;
};

/** A message of the user, as REST and the event stream take it. */
export type UserMessage = { role: "user"; content: ContentPart[]; run?: boolean };

export type ClientToolDefinition = {
  name: string;
  description: string;
  parameters: Record<string, unknown>;
  annotations: {
    readOnlyHint: boolean;
    destructiveHint: boolean;
    idempotentHint: boolean;
    openWorldHint: boolean;
  };
};

/**
 * Check `kind` before reading `threshold` or `confirm_unknown`, which exist only on the last
 * member.
 */
export type ConfirmationPolicy =
  | { kind: "NeverConfirm" }
  | { kind: "AlwaysConfirm" }
  | { kind: "ConfirmRisky"; threshold: "HIGH"; confirm_unknown: boolean };

/**
 * Holds an address and headers for fetching the value, not the value itself, which a
 * `StaticSecret` carries openly. A start request accepts only this kind; a planning request takes
 * both.
 */
export type LookupSecret = {
  kind: "LookupSecret";
  url: string;
  description: string;
  headers?: Record<string, string>;
};
export type StaticSecret = { kind: "StaticSecret"; value: string };
export type Secret = LookupSecret | StaticSecret;

export type Skill = {
  name: string;
  content: string;
  trigger: { type: "keyword"; keywords: string[] } | null;
  source: string;
  description: string | null;
  is_agentskills_format: true;
  license?: string;
  compatibility?: string;
};

/** What an agent that comes ready-made knows besides the conversation. */
export type AgentContext = {
  /**
   * Any record is accepted, so a field read from an entry is `unknown` until `Skill` has been told
   * apart from the rest.
   */
  skills: (Skill | Record<string, unknown>)[];
  load_public_skills: boolean;
  load_user_skills: boolean;
  load_project_skills: boolean;
  disabled_skills: string[];
  system_message_suffix?: string | null;
} & Record<string, unknown>;

export type PluginSource = { source: string; ref?: string; repo_path?: string };

export type StartConversationRequest = {
  agent_profile_id: string;
  agent_launch_additions?: {
    system_message_suffix_append?: string;
    selected_llm_profile_ref?: string;
    skills?: Skill[];
  };
  workspace: LocalWorkspace | DockerExecutionWorkspace;
  client_tools: ClientToolDefinition[];
  confirmation_policy: ConfirmationPolicy;
  max_iterations: number;
  max_budget_per_run?: number;
  stuck_detection: boolean;
  autotitle: boolean;
  title_llm_profile?: string;
  worktree: boolean;
  worktree_options?: { base?: "head" | "ref"; ref?: string; branch_prefix?: string };
  /**
   * `browser` can be false or left out; true doesn't compile.
   */
  container?: { memory?: string; cpus?: number; browser?: false };
  tags: Record<string, string>;
  conversation_id?: string;
  parent_conversation_id?: string;
  security_analyzer?: { kind: string };
  initial_message?: UserMessage;
  plugins?: PluginSource[];
  hook_config?: HookConfig;
  tool_module_qualnames?: Record<string, string>;
  agent_definitions?: unknown;
  secrets?: Record<string, LookupSecret>;
  conversation_runtime?: "docker" | "local";
  user_id?: string;
};

/** The conversation that writes the plan of another one: its agent comes ready-made. */
export type StartPlanningRequest = {
  agent: {
    kind: "Agent";
    llm: Record<string, unknown>;
    agent_context?: AgentContext;
  } & Record<string, unknown>;
  workspace: LocalWorkspace | DockerExecutionWorkspace;
  /**
   * The empty tuple type rejects any list with a tool in it.
   */
  client_tools: [];
  confirmation_policy: { kind: "NeverConfirm" };
  max_iterations: number;
  max_budget_per_run?: number;
  stuck_detection: true;
  autotitle: false;
  worktree: false;
  /**
   * Required here, though optional in a start request: a planner can't be started without the
   * conversation it plans for.
   */
  parent_conversation_id: string;
  tags: { plannerparent: string };
  initial_message?: UserMessage;
  secrets_encrypted?: true;
  secrets?: Record<string, Secret>;
};
