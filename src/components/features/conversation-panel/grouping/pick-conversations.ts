/*
 * Picks conversations out of a list by their ids, or leaves those out.
 */
import type { AppConversation } from "#/types/app-conversation.ts";

/** In the order of the ids. */
export function pickConversationsByIds(
  ids: readonly string[],
  conversations: readonly AppConversation[],
): AppConversation[] {
  const byId = new Map(conversations.map((conversation) => [conversation.id, conversation]));
  // An id without a conversation becomes an empty array, which `flatMap` drops.
  return ids.flatMap((id) => byId.get(id) ?? []);
}

export function excludeConversationIds(
  conversations: readonly AppConversation[],
  ids: Iterable<string>,
): AppConversation[] {
  // Reads `ids` just once, so a one-time iterator works, too.
  const excluded = new Set(ids);
  return conversations.filter(({ id }) => !excluded.has(id));
}
