import type { ConversationStats } from "@velquin/agent-server-client";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import { NO_TOKEN_USAGE } from "#/utils/conversations/usage-metrics.ts";

export const INVALID_CONVERSATION_RESPONSE_MESSAGE =
  "Unable to load conversations because the selected agent server returned data this UI does not understand. Check the backend URL/session key and update the agent server if needed.";

const DEFAULT_CONVERSATION_TIMESTAMP = "1970-01-01T00:00:00.000Z";

const RUNTIME_INFO_STATUSES = ["available", "starting", "missing", "ownership_lost", "error"];

const textOf = (value: unknown) => ofType("string", value) ?? null;
const numberOf = (value: unknown) => ofType("number", value) ?? null;
const textsOf = (value: unknown) =>
  Array.isArray(value) ? value.filter((item) => typeof item === "string") : null;
const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

/** Older servers write a few names in another way. */
function timeOf(value: unknown, olderValue: unknown): string {
  const time = textOf(value ?? olderValue);
  return time?.trim() ? time : DEFAULT_CONVERSATION_TIMESTAMP;
}

function normalizeTags(value: unknown): Record<string, string> | null {
  if (!isRecord(value)) return null;
  const texts = Object.entries(value).filter(([, text]) => typeof text === "string");
  return Object.fromEntries(texts) as Record<string, string>;
}

function normalizeTitleGeneration(value: unknown) {
  if (!isRecord(value)) return null;
  const { status, deadline_at, title } = value;
  if (typeof status !== "string" || typeof deadline_at !== "string") return null;
  return { status, deadline_at, title: textOf(title) };
}

function normalizeRuntimeInfo(value: unknown) {
  if (!isRecord(value)) return null;
  const runtime_status = textOf(value.runtime_status);
  if (!runtime_status || !RUNTIME_INFO_STATUSES.includes(runtime_status)) return null;
  return { runtime_status, can_resume: value.can_resume === true };
}

function normalizeTokenUsage(value: unknown) {
  if (!isRecord(value)) return null;
  const counters = Object.keys(NO_TOKEN_USAGE).map((name) => [name, numberOf(value[name]) ?? 0]);
  return Object.fromEntries(counters) as typeof NO_TOKEN_USAGE;
}

function normalizeMetrics(value: unknown) {
  if (!isRecord(value)) return null;
  return {
    accumulated_cost: numberOf(value.accumulated_cost),
    max_budget_per_task: numberOf(value.max_budget_per_task),
    accumulated_token_usage: normalizeTokenUsage(value.accumulated_token_usage),
  };
}

function normalizeAgent(value: unknown) {
  if (!isRecord(value)) return null;
  return {
    kind: textOf(value.kind),
    acp_server: textOf(value.acp_server),
    acp_model: textOf(value.acp_model),
    llm: isRecord(value.llm) ? { model: textOf(value.llm.model) } : null,
  };
}

function normalizeLaunchedAgentProfile(value: unknown) {
  if (!isRecord(value)) return null;
  const { agent_profile_id, revision, secret_refs } = value;
  if (typeof agent_profile_id !== "string" || typeof revision !== "number") return null;
  return { agent_profile_id, revision, secret_refs: textsOf(secret_refs) };
}

function normalizeAcpModels(value: unknown) {
  return recordsOf(value).flatMap(({ model_id, name }) =>
    typeof model_id === "string" ? { model_id, name: textOf(name) } : [],
  );
}

function normalizeAcpEfforts(value: unknown) {
  return recordsOf(value).flatMap(({ value: effort, name }) =>
    typeof effort === "string" ? { value: effort, name: textOf(name) } : [],
  );
}

export function hasConversationId(item: unknown): item is Record<string, unknown> & { id: string } {
  return isRecord(item) && typeof item.id === "string" && item.id.trim() !== "";
}

export type DirectConversationInfo = ReturnType<typeof requireDirectConversationInfo>;

/** What an agent server says of one conversation. All but the id may be missing or malformed. */
export function requireDirectConversationInfo(item: unknown) {
  if (!hasConversationId(item)) throw new Error(INVALID_CONVERSATION_RESPONSE_MESSAGE);
  return {
    id: item.id.trim(),
    title: textOf(item.title),
    title_generation: normalizeTitleGeneration(item.title_generation),
    created_at: timeOf(item.created_at, item.createdAt),
    updated_at: timeOf(item.updated_at, item.updatedAt),
    execution_status: textOf(item.execution_status),
    max_budget_per_run: numberOf(item.max_budget_per_run),
    sandbox_status: textOf(item.sandbox_status),
    runtime_info: normalizeRuntimeInfo(item.runtime_info),
    metrics: normalizeMetrics(item.metrics),
    stats: isRecord(item.stats) ? (item.stats as ConversationStats) : null,
    agent: normalizeAgent(item.agent),
    workspace: isRecord(item.workspace)
      ? { working_dir: textOf(item.workspace.working_dir) }
      : null,
    tags: normalizeTags(item.tags),
    launched_agent_profile: normalizeLaunchedAgentProfile(item.launched_agent_profile),
    sub_conversation_ids: textsOf(item.sub_conversation_ids),
    parent_conversation_id: textOf(item.parent_conversation_id),
    current_model_id: textOf(item.current_model_id),
    current_model_name: textOf(item.current_model_name),
    available_models: normalizeAcpModels(item.available_models),
    current_effort: textOf(item.current_effort),
    available_efforts: normalizeAcpEfforts(item.available_efforts),
  };
}

/** Null stands for a conversation that the server doesn't know. */
export function requireDirectConversationBatch(answer: unknown): (DirectConversationInfo | null)[] {
  if (!Array.isArray(answer)) throw new Error(INVALID_CONVERSATION_RESPONSE_MESSAGE);
  return answer.map((item) => (item === null ? null : requireDirectConversationInfo(item)));
}
