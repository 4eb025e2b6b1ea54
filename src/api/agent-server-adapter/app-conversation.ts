/*
 * Turns what an agent server reports about a conversation into the record that the app works with,
 * filling gaps with defaults or null. The repository, the agent and the metrics are each worked
 * out by a helper, and `toAppConversation` merges their results with the fields that it reads
 * straight from the report. `toConversationPage` does the same for a page of the list, after
 * dropping the planning conversations. Besides the report, a result depends on the metadata that
 * the browser stored under the conversation's id and on the connection that the caller passes in.
 */
import type {
  ClientOptions,
  ConversationInfo,
  Page,
  TokenUsage,
} from "@velquin/agent-server-client";
import { getAgentServerWorkingDir } from "#/api/agent-server-config.ts";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { isProvider } from "#/constants/provider-options.ts";
import { DEFAULT_SETTINGS } from "#/api/settings/settings.ts";
import type { AppConversation, ConversationMetrics } from "#/types/app-conversation.ts";
import {
  resolveEffectiveAcpModel,
  toAcpEffortChoices,
  toAcpModelOptions,
} from "#/utils/acp/models.ts";
import {
  ACP_SERVER_TAG_KEY,
  GIT_PROVIDER_TAG_KEY,
  LOCAL_PLANNER_PARENT_TAG_KEY,
  REPOSITORY_TAG_KEY,
  SELECTED_BRANCH_TAG_KEY,
  WORKSPACE_TAG_KEY,
} from "#/utils/conversations/conversation-tags.ts";
import { combineUsageMetrics, NO_TOKEN_USAGE } from "#/utils/conversations/usage-metrics.ts";

/**
 * Covers the top level of `Fields` only, which is why nested objects below are wrapped again.
 * Readers use `?.` and `??`, so that a missing field and a null one come out the same.
 */
type Maybe<Fields> = { [Name in keyof Fields]?: Fields[Name] | null };

/** A conversation as an agent server tells of it. Older ones leave much out. */
export type ReportedConversation = Pick<ConversationInfo, "id" | "created_at" | "updated_at"> &
  Maybe<
    Pick<
      ConversationInfo,
      | "title"
      | "title_generation"
      | "tags"
      | "runtime_info"
      | "stats"
      | "launched_agent_profile"
      | "parent_conversation_id"
      | "sub_conversation_ids"
      | "current_model_id"
      | "current_model_name"
      | "current_effort"
    > & {
      confirmation_policy: { kind: string };
      execution_status: string;
      sandbox_status: string;
      workspace: Maybe<{ working_dir: string }>;
      agent: Maybe<{
        kind: string;
        llm: Maybe<{ model: string }>;
        acp_server: string;
        acp_model: string;
      }>;
      metrics: Maybe<{
        accumulated_cost: number;
        max_budget_per_task: number;
        accumulated_token_usage: Partial<TokenUsage>;
      }>;
      available_models: { model_id: string; name?: string | null }[];
      available_efforts: { value: string; name?: string | null }[];
    }
  >;

/**
 * "abcdefgh" gives "Conversation abcde"; an id of five characters or fewer is used whole.
 */
export function getDefaultConversationTitle(conversationId: string): string {
  return `Conversation ${conversationId.slice(0, 5)}`;
}

/** More than any place shows, and few enough for hundreds of rows. */
const MAX_TITLE_LENGTH = 1000;
/**
 * Finds one character that is not whitespace, an invisible format character such as a zero-width
 * space, or a combining mark without a base. The four code points at the end are Hangul fillers:
 * Unicode counts them as letters, though they show nothing, so the classes before them would let
 * them through. There is no `g` flag, so `test` carries no position from one title to the next.
 */
const VISIBLE_CHARACTER = /[^\s\p{Cf}\p{M}\u115f\u1160\u3164\uffa0]/u;

/** Agents and scripts may have given it any text. */
export function readConversationTitle({
  id,
  title,
}: Pick<ReportedConversation, "id" | "title">): string {
  // A null or empty title takes the same way out as one that has only invisible characters.
  return title && VISIBLE_CHARACTER.test(title)
    ? title.slice(0, MAX_TITLE_LENGTH)
    : getDefaultConversationTitle(id);
}

/** The browser remembers more than the tags hold, and they outlive its storage. */
function describeRepository({ id, tags }: ReportedConversation) {
  // Each field falls back by itself, so a stored branch can stand next to a repository from the
  // tags. A stored null does not hide a tag, because `??` passes over it.
  const stored = getStoredConversationMetadata(id);
  // A tag can hold any text, so it counts only if it names a known provider; "gitea", for one,
  // ends as null.
  const providerTag = tags?.[GIT_PROVIDER_TAG_KEY];
  return {
    selected_repository: stored?.selected_repository ?? tags?.[REPOSITORY_TAG_KEY] ?? null,
    selected_branch: stored?.selected_branch ?? tags?.[SELECTED_BRANCH_TAG_KEY] ?? null,
    git_provider: stored?.git_provider ?? (isProvider(providerTag) ? providerTag : null),
    selected_workspace: stored?.selected_workspace ?? tags?.[WORKSPACE_TAG_KEY] ?? null,
    active_profile: stored?.active_profile ?? null,
  };
}

function describeAgent(info: ReportedConversation) {
  const { agent, tags } = info;
  // Whatever is not an "ACPAgent" counts as the platform's own, and so does a report without an
  // agent. The ACP fields are then set to null, so both branches return the same keys.
  if (agent?.kind !== "ACPAgent") {
    return {
      agent_kind: "velquin",
      acp_server: null,
      acp_available_models: null,
      acp_current_effort: null,
      acp_available_efforts: null,
      llm_model: agent?.llm?.model ?? DEFAULT_SETTINGS.llm_model,
    } as const;
  }
  // Unlike above, no default model is filled in: when none of the four sources yields a real one,
  // `llm_model` stays null. The tag comes before the agent's own `acp_server`.
  return {
    agent_kind: "acp",
    acp_server: tags?.[ACP_SERVER_TAG_KEY] ?? agent.acp_server ?? null,
    acp_available_models: toAcpModelOptions(info.available_models),
    acp_current_effort: info.current_effort ?? null,
    acp_available_efforts: toAcpEffortChoices(info.available_efforts),
    llm_model: resolveEffectiveAcpModel({
      runtimeName: info.current_model_name,
      runtimeId: info.current_model_id,
      configured: agent.acp_model,
      sdkLlm: agent.llm?.model,
    }),
  } as const;
}

function describeMetrics({ metrics, stats }: ReportedConversation): ConversationMetrics {
  // The totals in `metrics` win whenever they are there; `stats` is combined only in their
  // absence, and the two are never added up.
  if (!metrics) return combineUsageMetrics(stats);
  const { accumulated_cost, max_budget_per_task, accumulated_token_usage: usage } = metrics;
  // A partial usage is laid over the zero record, so that counts left out by the server read as 0.
  // No usage at all stays null, which keeps "unknown" apart from "nothing used".
  return {
    accumulated_cost: accumulated_cost ?? null,
    max_budget_per_task: max_budget_per_task ?? null,
    accumulated_token_usage: usage ? { ...NO_TOKEN_USAGE, ...usage } : null,
  };
}

/**
 * Completes an agent server's record with what only this browser knows: among it the connection that
 * the record came through, which need no longer be the active backend's.
 */
export function toAppConversation(
  info: ReportedConversation,
  { host, apiKey }: ClientOptions,
): AppConversation {
  const { runtime_info: runtime } = info;
  // A missing runtime that can be resumed is not lost: the reported status, such as "PAUSED", is
  // then kept.
  const isLost = runtime?.runtime_status === "missing" && !runtime.can_resume;
  return {
    id: info.id,
    created_by_user_id: null,
    ...describeRepository(info),
    title: readConversationTitle(info),
    title_generation: info.title_generation,
    trigger: null,
    pr_number: [],
    ...describeAgent(info),
    tags: info.tags ?? null,
    launched_agent_profile: info.launched_agent_profile ?? null,
    confirmation_policy: info.confirmation_policy,
    metrics: describeMetrics(info),
    created_at: info.created_at,
    updated_at: info.updated_at,
    execution_status: info.execution_status ?? "idle",
    sandbox_status: isLost ? "MISSING" : (info.sandbox_status ?? null),
    conversation_url: `${host}/api/conversations/${encodeURIComponent(info.id)}`,
    // Without one, the key of the backend that is active later would be sent there.
    session_api_key: apiKey ?? "",
    sandbox_id: null,
    workspace: { working_dir: info.workspace?.working_dir ?? getAgentServerWorkingDir() },
    public: false,
    sub_conversation_ids: info.sub_conversation_ids ?? [],
    parent_conversation_id: info.parent_conversation_id ?? null,
  };
}

/** A page of the conversation list. Those that only write another one's plan are no part of it. */
export function toConversationPage(
  page: { items: ReportedConversation[]; next_page_id?: string | null },
  connection: ClientOptions,
): Page<AppConversation> {
  // Planners are dropped after the server has cut the page, so a page can come out shorter than
  // asked for, or empty, while `next_page_id` still leads on. Whether more follows must be read
  // from that id, not from the number of items.
  return {
    items: page.items
      .filter(({ tags }) => !tags?.[LOCAL_PLANNER_PARENT_TAG_KEY])
      .map((info) => toAppConversation(info, connection)),
    next_page_id: page.next_page_id ?? null,
  };
}
