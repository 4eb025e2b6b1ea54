import type {
  ClientToolDefinition,
  ConversationInfo,
  PluginSource,
  TitleGeneration,
  TokenUsage,
  UserMessage,
} from "@velquin/agent-server-client";

/** What one model has cost a conversation. */
export type ModelUsage = {
  modelName: string;
  accumulatedCost: number;
  usage: Pick<
    TokenUsage,
    "prompt_tokens" | "completion_tokens" | "cache_read_tokens" | "cache_write_tokens"
  >;
};

export type ConversationMetrics = {
  /** In US dollars. */
  accumulated_cost: number | null;
  max_budget_per_task: number | null;
  accumulated_token_usage: TokenUsage | null;
  usage_breakdown?: ModelUsage[];
};

/** A plugin that a conversation begins with. Only clouds take parameters. */
export type LaunchPlugin = PluginSource & { parameters?: Record<string, unknown> | null };

/** Where a local conversation works: in the attached folder, in a git worktree of it, or apart. */
export type WorkspaceMode = "local_repo" | "new_worktree" | "docker_container";

/** The git repository that a conversation works on. */
export type RepositorySelection = {
  /** As "owner/name". */
  selected_repository: string | null;
  selected_branch: string | null;
  git_provider: string | null;
  /** The connection that serves the repository, where an account has several to one host. */
  git_provider_id?: number | null;
};

/** A conversation as every screen reads it, whichever kind of backend it lives on. */
export type AppConversation = RepositorySelection & {
  id: string;
  created_by_user_id: string | null;
  /** The folder of the agent server's machine that the user attached. */
  selected_workspace: string | null;
  /** The LLM profile that was chosen for the conversation. */
  active_profile: string | null;
  title: string | null;
  /** How it was started: "gui", "automation" and others. */
  trigger: string | null;
  pr_number: number[];
  agent_kind: "velquin" | "acp";
  acp_server: string | null;
  acp_available_models: { id: string; label: string }[] | null;
  acp_current_effort: string | null;
  acp_available_efforts: { value: string; label: string }[] | null;
  tags: Record<string, string> | null;
  launched_agent_profile: ConversationInfo["launched_agent_profile"];
  llm_model: string | null;
  metrics: ConversationMetrics | null;
  created_at: string;
  updated_at: string;
  execution_status: string | null;
  sandbox_status: string | null;
  /** Where the agent server that runs it keeps it; null while none does. */
  conversation_url: string | null;
  session_api_key: string | null;
  sandbox_id: string | null;
  workspace: { working_dir: string };
  public: boolean;
  sub_conversation_ids: string[];
  parent_conversation_id: string | null;
  title_generation?: TitleGeneration | null;
  /** Which of its files the agent server can't read. */
  broken_reason?: "metadata" | "state";
};

/** What a cloud is asked to start. */
export type AppConversationStartRequest = RepositorySelection & {
  initial_message: UserMessage | null;
  title: string | null;
  parent_conversation_id: string | null;
  generate_title_on_submit?: true;
  plugins?: LaunchPlugin[] | null;
  agent_type?: string;
  /** An existing sandbox to run in. */
  sandbox_id?: string | null;
  /** A conversation whose sandbox is used again, and whether in its workspace or in a new one. */
  source_conversation_id?: string;
  sandbox_workspace?: string;
  agent_profile_id?: string | null;
  llm_profile?: string;
  agent_launch_additions?: { system_message_suffix_append?: string };
  gitlab_broker?: { project: string; access: "read" | "read_write" };
  trigger?: "gui";
  tags?: Record<string, string>;
  client_tools?: ClientToolDefinition[];
  system_message_suffix?: string;
};

/** A conversation on its way. It ends as "READY" or "ERROR"; every other status is progress. */
export type AppConversationStartTask = {
  id: string;
  created_by_user_id: string | null;
  status: string;
  /** What went wrong. */
  detail: string | null;
  app_conversation_id: string | null;
  agent_server_url: string | null;
  session_api_key?: string | null;
  sandbox_from_warm_pool?: boolean | null;
  request: Partial<AppConversationStartRequest>;
  title_generation?: TitleGeneration | null;
  created_at: string;
  updated_at: string;
};
