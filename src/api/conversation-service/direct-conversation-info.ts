/*
 * Turns what an agent server says of its conversations into typed values, tolerating odd fields.
 * One schema holds the fallbacks, and a lenient reader gives null for an item that it can't use.
 * Two stricter functions build on that reader and throw a message meant for the user, one for a
 * single conversation and one for a batch.
 */
import type { ConversationStats } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { isRecord } from "#/utils/data/is-record.ts";
import { listOf, orNull, recordOf } from "#/utils/data/tolerant-schemas.ts";

export const INVALID_CONVERSATION_RESPONSE_MESSAGE =
  "Unable to load conversations because the selected agent server returned data this UI does not understand. Check the backend URL/session key and update the agent server if needed.";

/**
 * A valid date, so that callers can parse a time without checking for a missing one.
 */
const DEFAULT_CONVERSATION_TIMESTAMP = "1970-01-01T00:00:00.000Z";

const text = orNull(z.string());
const number = orNull(z.number());
/**
 * Nothing is converted: a `prompt_tokens` of `"12"` reads as 0, and the other counts keep their
 * values.
 */
const count = z.catch(z.number(), 0);
/**
 * Checks only for a string that isn't blank: `"yesterday"` passes unchanged, while a number or
 * mere spaces give the default.
 */
const time = z.catch(
  z.string().check(z.refine((value) => value.trim() !== "")),
  DEFAULT_CONVERSATION_TIMESTAMP,
);

/** What an agent server says of one conversation. All but the id may be missing or malformed. */
const directConversationInfoSchema = z.object({
  id: z.string().check(z.trim(), z.minLength(1)),
  title: text,
  title_generation: orNull(z.object({ status: z.string(), deadline_at: z.string(), title: text })),
  created_at: time,
  updated_at: time,
  execution_status: text,
  max_budget_per_run: number,
  confirmation_policy: orNull(z.object({ kind: z.string() })),
  sandbox_status: text,
  runtime_info: orNull(
    z.object({
      runtime_status: z.enum(["available", "starting", "missing", "ownership_lost", "error"]),
      can_resume: z.catch(z.boolean(), false),
    }),
  ),
  metrics: orNull(
    z.object({
      accumulated_cost: number,
      max_budget_per_task: number,
      accumulated_token_usage: orNull(
        z.object({
          prompt_tokens: count,
          completion_tokens: count,
          cache_read_tokens: count,
          cache_write_tokens: count,
          context_window: count,
          per_turn_token: count,
        }),
      ),
    }),
  ),
  stats: orNull(z.custom<ConversationStats>(isRecord)),
  agent: orNull(
    z.object({
      kind: text,
      acp_server: text,
      acp_model: text,
      llm: orNull(z.object({ model: text })),
    }),
  ),
  workspace: orNull(z.object({ working_dir: text })),
  tags: orNull(recordOf(z.string())),
  launched_agent_profile: orNull(
    z.object({
      agent_profile_id: z.string(),
      revision: z.number(),
      secret_refs: orNull(listOf(z.string())),
    }),
  ),
  sub_conversation_ids: orNull(listOf(z.string())),
  parent_conversation_id: text,
  current_model_id: text,
  current_model_name: text,
  available_models: orNull(listOf(z.object({ model_id: z.string(), name: text }))),
  current_effort: text,
  available_efforts: orNull(listOf(z.object({ value: z.string(), name: text }))),
});

/**
 * The type after parsing, fallbacks applied, so a token count is a plain number here. A new field
 * belongs in the schema, which otherwise strips it.
 */
export type DirectConversationInfo = z.infer<typeof directConversationInfoSchema>;

/** Null for what has no id. */
export function readDirectConversationInfo(item: unknown): DirectConversationInfo | null {
  if (!isRecord(item)) return null;
  // Older servers write two names in another way.
  const created_at = item.created_at ?? item.createdAt;
  const updated_at = item.updated_at ?? item.updatedAt;
  // The two times follow the spread so that they replace the raw ones. A failed parse has no
  // `data`, which with the fallbacks elsewhere comes down to the id: `" a1 "` is trimmed to `a1`,
  // but a blank or numeric one gives null.
  return directConversationInfoSchema.safeParse({ ...item, created_at, updated_at }).data ?? null;
}

export function requireDirectConversationInfo(item: unknown): DirectConversationInfo {
  const info = readDirectConversationInfo(item);
  if (!info) throw new Error(INVALID_CONVERSATION_RESPONSE_MESSAGE);
  return info;
}

/** Null stands for a conversation that the server doesn't know. */
export function requireDirectConversationBatch(answer: unknown): (DirectConversationInfo | null)[] {
  if (!Array.isArray(answer)) throw new Error(INVALID_CONVERSATION_RESPONSE_MESSAGE);
  // One unusable item fails the whole batch. A null keeps its place, so the result has the length
  // and order of the answer.
  return answer.map((item) => (item === null ? null : requireDirectConversationInfo(item)));
}
