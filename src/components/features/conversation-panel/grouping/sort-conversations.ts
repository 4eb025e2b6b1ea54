import type { ConversationSort } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";

/** 0 for a time that is missing or can't be read. */
export const parseTimestampMs = (timestamp: string | null | undefined): number =>
  parseServerTimestamp(timestamp ?? "").getTime() || 0;

export const getSortTime = (conversation: AppConversation, sort: ConversationSort): number =>
  parseTimestampMs(sort === "created" ? conversation.created_at : conversation.updated_at);

/** The newest first. */
export function sortConversations(
  conversations: readonly AppConversation[],
  sort: ConversationSort,
): AppConversation[] {
  // Times are parsed before: a comparison would parse each of them a dozen times.
  return conversations
    .map((conversation) => ({ conversation, time: getSortTime(conversation, sort) }))
    .sort((a, b) => b.time - a.time)
    .map(({ conversation }) => conversation);
}
