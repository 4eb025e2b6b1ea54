import type { ConversationSort } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { ConversationThreadNode } from "../types.ts";
import { sortConversations } from "./sort-conversations.ts";

/** Files each conversation under its parent. Roots keep their order; children have the newest first. */
export function buildConversationThreads(
  conversations: readonly AppConversation[],
  sort: ConversationSort,
): ConversationThreadNode[] {
  const nodes = new Map<string, ConversationThreadNode>(
    conversations.map((conversation) => [conversation.id, { conversation, children: [] }]),
  );
  const getParent = ({ id, parent_conversation_id: parentId }: AppConversation) =>
    parentId && parentId !== id ? nodes.get(parentId) : undefined;

  for (const conversation of sortConversations(conversations, sort)) {
    const node = nodes.get(conversation.id);
    if (node) getParent(conversation)?.children.push(node);
  }

  const reached = new Set<ConversationThreadNode>();
  for (const [, node] of nodes) if (!getParent(node.conversation)) reached.add(node);
  // What is added on the way is visited, too.
  for (const { children } of reached) for (const child of children) reached.add(child);

  return [...nodes.values()].flatMap((node) => {
    // Conversations that name each other as parent have no root above them, but must not vanish.
    if (!reached.has(node)) return { conversation: node.conversation, children: [] };
    return getParent(node.conversation) ? [] : node;
  });
}
