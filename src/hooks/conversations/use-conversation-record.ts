import { useEffect } from "react";
import { getDefaultConversationTitle } from "#/api/agent-server-adapter/app-conversation.ts";
import { CurrentConversation } from "#/api/current-conversation.ts";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { isExecutionFailed } from "#/utils/conversations/execution-status.ts";
import { useUserConversation } from "./use-user-conversation.ts";

const TITLE_INTERVAL_MS = 500;
const CHANGING_INTERVAL_MS = 3000;
const USUAL_INTERVAL_MS = 30_000;
/** So long a new conversation may wait for its title. */
const YOUNG_MS = 60_000;

export function isDefaultConversationTitle(
  title: string | null | undefined,
  conversationId: string,
): boolean {
  const trimmed = title?.trim();
  return !trimmed || trimmed === getDefaultConversationTitle(conversationId).trim();
}

function waitsForTitle(record: AppConversation, now: number): boolean {
  if (record.title_generation || isExecutionFailed(record.execution_status)) return false;
  const age = now - parseServerTimestamp(record.created_at).getTime();
  return isDefaultConversationTitle(record.title, record.id) && age >= 0 && age < YOUNG_MS;
}

/** Asks again sooner while something about the conversation is about to change. */
export function getRecordInterval(record: AppConversation | null | undefined): number {
  if (!record) return USUAL_INTERVAL_MS;
  const now = Date.now();
  const { title_generation: title, sandbox_status, conversation_url } = record;
  if (title?.status === "pending" && now < parseServerTimestamp(title.deadline_at).getTime()) {
    return TITLE_INTERVAL_MS;
  }
  const isChanging =
    !conversation_url ||
    sandbox_status === "PAUSED" ||
    sandbox_status === "STARTING" ||
    waitsForTitle(record, now);
  return isChanging ? CHANGING_INTERVAL_MS : USUAL_INTERVAL_MS;
}

/** The record of the conversation that the address shows. */
export function useConversationRecord() {
  const { conversationId } = useOptionalConversationId();
  const query = useUserConversation(conversationId, getRecordInterval);
  const { data } = query;
  useEffect(() => CurrentConversation.setCurrentConversation(data ?? null), [data]);
  return query;
}
