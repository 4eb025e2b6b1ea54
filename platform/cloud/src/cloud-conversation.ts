/*
 * Joins what the cloud remembers of a conversation with what the runtime reports into the record
 * that clients get. `describeConversation` lays three layers over each other, blank values, the
 * cloud's and the runtime's, and the later one wins. Usage that the runtime counts per model is
 * added up on the way. Nothing is stored here: a record is worked out anew on each call and
 * depends on the current time.
 */
import type {
  AppConversation,
  ConversationInfo,
  ConversationStats,
  SandboxStatus,
  TokenUsage,
} from "@velquin/agent-server-client";
import type { Runtime } from "./runtime.ts";

export type Sandbox = { id: string; status: SandboxStatus };

/** What the cloud itself knows of a conversation; the rest is asked of its runtime. */
export type CloudConversation = Pick<
  AppConversation,
  | "id"
  | "created_by_user_id"
  | "selected_repository"
  | "selected_branch"
  | "git_provider"
  | "git_provider_id"
  | "trigger"
  | "tags"
  | "public"
  | "parent_conversation_id"
  | "created_at"
  | "updated_at"
> & {
  /**
   * `addConversation` puts this same object into the memory's `sandboxes`, so a status changed
   * there shows in the next description.
   */
  sandbox: Sandbox;
  /** A plan belongs to its parent and is listed there. */
  isPlan: boolean;
  /** Milliseconds: before this time the record has no address yet. */
  addressFrom: number;
  /** Until when a title may still be written; null when the user gave one. */
  titleDeadline: string | null;
};

/** A record without anything in it. */
export const blankConversation = (id: string): AppConversation => ({
  id,
  created_by_user_id: null,
  selected_repository: null,
  selected_branch: null,
  git_provider: null,
  selected_workspace: null,
  active_profile: null,
  title: null,
  trigger: null,
  pr_number: [],
  agent_kind: "velquin",
  acp_server: null,
  acp_available_models: null,
  acp_current_effort: null,
  acp_available_efforts: null,
  tags: {},
  launched_agent_profile: null,
  llm_model: null,
  metrics: null,
  created_at: new Date(0).toISOString(),
  updated_at: new Date(0).toISOString(),
  execution_status: null,
  sandbox_status: null,
  conversation_url: null,
  session_api_key: null,
  sandbox_id: null,
  workspace: { working_dir: "/workspace/project" },
  public: false,
  sub_conversation_ids: [],
  parent_conversation_id: null,
});

/** `info` is null when the runtime doesn't know the conversation any more. */
export function describeConversation(
  conversation: CloudConversation,
  info: ConversationInfo | null,
  runtime: Runtime,
): AppConversation {
  // Takes out the fields that are the cloud's own business, so that the spread of `kept` can't
  // carry them into the answer.
  const { sandbox, isPlan: _, addressFrom, titleDeadline, ...kept } = conversation;
  // The order matters: the blank record must come first, or its nulls and 1970 dates would cover
  // what the cloud knows.
  const record = { ...blankConversation(kept.id), ...kept, sandbox_id: sandbox.id };
  // `MISSING` is reported even if the remembered sandbox says `RUNNING`, and the address and key
  // stay null.
  if (!info) return { ...record, sandbox_status: "MISSING" };

  // Address and key are given out together or not at all. With `addressFrom` five seconds ahead
  // both are null until then, even though the sandbox is already running.
  const hasAddress = sandbox.status === "RUNNING" && Date.now() >= addressFrom;
  // Undefined instead of null, so that JSON leaves `title` out of `title_generation` while it is
  // pending; the record's own `title` still shows null.
  const title = info.title ?? undefined;
  // The runtime's values come after the spread and so replace the cloud's, dates included. At the
  // end, spreading a null `titleDeadline` adds no field at all.
  return {
    ...record,
    title: info.title,
    agent_kind: info.agent.kind === "ACPAgent" ? "acp" : "velquin",
    acp_server: info.agent.acp_server ?? null,
    acp_available_models:
      info.available_models?.map(({ model_id, name }) => ({ id: model_id, label: name })) ?? null,
    acp_current_effort: info.current_effort ?? null,
    acp_available_efforts:
      info.available_efforts?.map(({ value, name }) => ({ value, label: name })) ?? null,
    launched_agent_profile: info.launched_agent_profile,
    llm_model: info.agent.llm.model,
    metrics: info.stats ? addUp(info.stats) : null,
    created_at: info.created_at,
    updated_at: info.updated_at,
    execution_status: info.execution_status,
    sandbox_status: sandbox.status,
    conversation_url: hasAddress ? `${runtime.host}/api/conversations/${kept.id}` : null,
    session_api_key: hasAddress ? runtime.apiKey : null,
    ...(titleDeadline && {
      title_generation: { status: title ? "done" : "pending", deadline_at: titleDeadline, title },
    }),
  };
}

/**
 * Costs and token counts are summed over the models, but the context window and the tokens per
 * turn are the largest single value, as sums of them would mean nothing. Two models with 100 and
 * 50 prompt tokens and windows of 8000 and 32000 give 150 and 32000.
 */
function addUp({ usage_to_metrics }: ConversationStats): AppConversation["metrics"] {
  const models = Object.values(usage_to_metrics);
  // Gives one number per model, with 0 for a model that has no usage yet, so the sums never meet
  // undefined.
  const tokens = (field: keyof TokenUsage) =>
    models.map((model) => model.accumulated_token_usage?.[field] ?? 0);
  const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
  // The budget is the first one set among the models, not a sum. The 0 in `Math.max` covers an
  // empty list, which would otherwise give -Infinity.
  return {
    accumulated_cost: sum(models.map((model) => model.accumulated_cost)),
    max_budget_per_task:
      models.find((model) => model.max_budget_per_task !== null)?.max_budget_per_task ?? null,
    accumulated_token_usage: {
      prompt_tokens: sum(tokens("prompt_tokens")),
      completion_tokens: sum(tokens("completion_tokens")),
      cache_read_tokens: sum(tokens("cache_read_tokens")),
      cache_write_tokens: sum(tokens("cache_write_tokens")),
      context_window: Math.max(0, ...tokens("context_window")),
      per_turn_token: Math.max(0, ...tokens("per_turn_token")),
    },
  };
}
