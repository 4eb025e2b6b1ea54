/*
 * Gives the types of a conversation record as the cloud answers with it, including how far the
 * writing of its title has come.
 */
import type {
  ConversationInfo,
  ExecutionStatus,
  SandboxStatus,
  TokenUsage,
} from "@velquin/agent-server-client";

/**
 * `describeConversation` reports `done` as soon as the runtime has a title, whatever the deadline;
 * while `pending`, `title` is left undefined.
 */
export type TitleGeneration = { status: "pending" | "done"; deadline_at: string; title?: string };

/** A conversation as the cloud shows it. */
export type AppConversation = {
  id: string;
  created_by_user_id: string | null;
  selected_repository: string | null;
  selected_branch: string | null;
  git_provider: string | null;
  git_provider_id?: number | null;
  selected_workspace: string | null;
  active_profile: string | null;
  title: string | null;
  trigger: string | null;
  pr_number: number[];
  agent_kind: "velquin" | "acp";
  acp_server: string | null;
  acp_available_models: { id: string; label: string }[] | null;
  acp_current_effort: string | null;
  acp_available_efforts: { value: string; label: string }[] | null;
  tags: Record<string, string>;
  launched_agent_profile: ConversationInfo["launched_agent_profile"];
  llm_model: string | null;
  metrics: {
    accumulated_cost: number;
    max_budget_per_task: number | null;
    accumulated_token_usage: TokenUsage;
  } | null;
  created_at: string;
  updated_at: string;
  /**
   * Null when the runtime no longer knows the conversation; `sandbox_status` is then `MISSING`.
   */
  execution_status: ExecutionStatus | null;
  sandbox_status: SandboxStatus | null;
  /**
   * Set together with `session_api_key`, and only while the sandbox is running and its address is
   * due.
   */
  conversation_url: string | null;
  session_api_key: string | null;
  sandbox_id: string | null;
  workspace: { working_dir: string };
  public: boolean;
  sub_conversation_ids: string[];
  parent_conversation_id: string | null;
  /**
   * Absent when the conversation has no title deadline.
   */
  title_generation?: TitleGeneration;
};
