import type { ConversationInfo, TitleGeneration, TokenUsage } from "./conversation.ts";

/** A conversation as clouds show it. */
export type AppConversation = {
  id: string;
  created_by_user_id: string | null;
  /** As "owner/name". */
  selected_repository: string | null;
  selected_branch: string | null;
  git_provider: string | null;
  /** The connection that serves the repository, where an account has several to one host. */
  git_provider_id?: number | null;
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
  metrics: {
    /** In US dollars. */
    accumulated_cost: number | null;
    max_budget_per_task: number | null;
    accumulated_token_usage: TokenUsage | null;
  } | null;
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
};
