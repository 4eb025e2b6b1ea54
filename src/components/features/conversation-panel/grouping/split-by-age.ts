import type { AppConversation } from "#/types/app-conversation.ts";
import { parseTimestampMs } from "./sort-conversations.ts";

/** By when they were last changed, however they are sorted. Without a time one counts as recent. */
export function splitConversationsByAge(
  conversations: readonly AppConversation[],
  cutoffMs: number,
  now: number,
): { recent: AppConversation[]; older: AppConversation[] } {
  const recent: AppConversation[] = [];
  const older: AppConversation[] = [];
  for (const conversation of conversations) {
    const time = parseTimestampMs(conversation.updated_at);
    (time && time < now - cutoffMs ? older : recent).push(conversation);
  }
  return { recent, older };
}
