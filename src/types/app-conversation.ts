import type {
  AppConversation as CloudConversation,
  ClientToolDefinition,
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

export type ConversationMetrics = NonNullable<CloudConversation["metrics"]> & {
  usage_breakdown?: ModelUsage[];
};

/** A plugin that a conversation begins with. Only clouds take parameters. */
export type LaunchPlugin = PluginSource & { parameters?: Record<string, unknown> | null };

/** Where a local conversation works: in the attached folder, in a git worktree of it, or apart. */
export type WorkspaceMode = "local_repo" | "new_worktree" | "docker_container";

/** The git repository that a conversation works on. */
export type RepositorySelection = Pick<
  CloudConversation,
  "selected_repository" | "selected_branch" | "git_provider" | "git_provider_id"
>;

/** A conversation as every screen reads it, whichever kind of backend it lives on. */
export type AppConversation = CloudConversation & {
  metrics: ConversationMetrics | null;
  /** What the agent asks the user before it does it, where the backend tells. */
  confirmation_policy?: { kind: string } | null;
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
