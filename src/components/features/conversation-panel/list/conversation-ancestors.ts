import type { AppConversation } from "#/types/app-conversation.ts";

/** The ids of those above it, the nearest first, as far as they are listed. */
export function getListedAncestorIds(
  conversationId: string | null,
  conversations: readonly AppConversation[],
): string[] {
  const parentIds = new Map(conversations.map((one) => [one.id, one.parent_conversation_id]));
  const ancestorIds = new Set<string>();
  let parentId = parentIds.get(conversationId ?? "");
  while (parentId && parentId !== conversationId && parentIds.has(parentId)) {
    if (ancestorIds.has(parentId)) break;
    ancestorIds.add(parentId);
    parentId = parentIds.get(parentId);
  }
  return [...ancestorIds];
}
